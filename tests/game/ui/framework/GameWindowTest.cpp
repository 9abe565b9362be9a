#include "GameWindowTest.h"

#include "common/records/ShopRecords.h"
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/SocialNetwork.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/net/GameRequestManager.h"
#include "game/net/WebRequestManager.h"
#include "game/ui/cells/RewardPanel.h"

using namespace engine;

namespace game {

GameWindowTest::GameWindowTest() : writableBefore(Assets::WritableFolder()) {
    Assets::SetFolders({}, folder.path);
    Settings::Open(folder / "settings.json");
    Clock::SetStepped(true);
    Layout::TakeProblems();
    SetLogSink([this](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) errors.push_back(line);
    });
    StartGame();
    AnswerLobby();
    ui = &UIManager::Instance();
}

void GameWindowTest::StartGame() {
    game = std::make_unique<SampleGame>();
    // With what these windows need, their tests and those of the lobby find some of all.
    for (EWindow id : {EWindow::MatchMode, EWindow::MatchResult, EWindow::Social, EWindow::ChallengeWait})
        Windows::FillSample(id);
    if (auto& bonus = Module<BonusWheelDataKeeper>::Instance()->bonusInfo)
        bonus->sevenDayInfo.canReward = false; // or the lobby begins with it
    Module<GameResManager>::Instance()->LoadLocalizationTxt();
    Localization::SetLanguage("English");
}

// The lobby sends these requests whenever the player arrives there.
void GameWindowTest::AnswerLobby() {
    Module<WebRequestManager>::Create();
    for (const char* report : {"AdLog", "EventLog"}) ReplyTo(report, EErrorCode::None);
    ReplyTo("SkyFallPackage", SkyFallPackageResponse{});
    for (const char* route :
         {"AchievementList", "SpinInfo", "FriendList", "InviteRefesh", "ShopInfo", "ClubDashboard"})
        ReplyTo(route, EErrorCode::ServerInnerError);
    ReplyTo("InboxList", Module<MailDataKeeper>::Instance()->GetAllMail());
}

GameWindowTest::~GameWindowTest() {
    EXPECT_THAT(errors, testing::IsEmpty());
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    World::Quit();
    SetLogSink({});
    Localization::Clear();
    Module<WebRequestManager>::Destroy();
    game.reset();
    NativeServices::Provide(nullptr);
    SocialNetwork::Provide(nullptr);
    StoreService::Provide(nullptr);
    VideoProvider::Provide(nullptr);
    Clock::SetStepped(false);
    Assets::SetFolders({}, writableBefore);
}

WindowBase& GameWindowTest::Open(EWindow id, ShowOption option) {
    WindowBase* window =
        IsPopup(id) ? ui->ShowPopupWindow(id, std::move(option)) : ui->ShowWindow(id, std::move(option));
    if (!window) throw Fault(Concat("there is no window ", NameOf(id)));
    Run(1);
    return *window;
}

void GameWindowTest::Run(double seconds) {
    constexpr float kFrame = 0.05f; // in truth a little more, so that a second has 19
    for (int frames = std::max(1, int(seconds / kFrame)); frames > 0; frames--) {
        Input::NextFrame();
        Module<WebRequestManager>::Instance()->Update();
        Module<GameRequestManager>::Instance()->Update();
        World::RunFrame(kFrame, false);
    }
}

void GameWindowTest::Back(double seconds) {
    Input::PressKey({Key::Back});
    Run(seconds);
}

// ---- what is there

// Of pages that take turns and use the same names, the one that is seen.
static Object* FindSeen(const Object& from, std::string_view name) {
    for (const auto& child : from.Children()) {
        if (!child->IsActive()) continue;
        if (child->name == name) return child.get();
        if (Object* found = FindSeen(*child, name)) return found;
    }
    return nullptr;
}

Object& GameWindowTest::Find(std::string_view path) {
    const std::size_t end = std::min(path.find('/'), path.size());
    const std::string_view first = path.substr(0, end);
    const WindowBase* front = ui->Front();
    Object* found = front ? FindSeen(front->Owner(), first) : nullptr;
    if (!found && front) found = front->Owner().FindDeep(first);
    if (found && end < path.size()) found = found->Find(path.substr(end + 1));
    if (!found) throw Fault(Concat("nothing in front is called ", path));
    return *found;
}

Object& GameWindowTest::FindText(std::string_view text) {
    for (engine::Text* label : ui->Owner().AllInChildren<engine::Text>(false))
        if (label->Shown() == text) return label->Owner();
    throw Fault(Concat("nobody says ", text));
}

std::string GameWindowTest::TextOf(std::string_view path) {
    const auto* text = Find(path).GetInChildren<engine::Text>(true);
    return text ? text->Shown() : "";
}

std::string GameWindowTest::TextOf(const Object& whole, std::string_view part) {
    return NeedInside<engine::Text>(NeedDeep(whole, part), true).Shown();
}

std::string GameWindowTest::Tip() {
    const Object& tip = NeedChild(ui->Owner(), "tip");
    return tip.IsActive() ? NeedInside<engine::Text>(tip).Shown() : "";
}

EWindow GameWindowTest::Front() {
    const WindowBase* front = ui->Front();
    if (!front) throw Fault("no window is open");
    return front->WindowId();
}

EWindow GameWindowTest::Shown() {
    const WindowBase* page = ui->GetTop();
    if (!page) throw Fault("no page is open");
    return page->WindowId();
}

Object& GameWindowTest::Gains() { return NeedInside<RewardPanel>(ui->Owner(), true).Owner(); }

void GameWindowTest::ExpectError(std::string_view words) {
    const auto hasWords = [&](const std::string& line) { return line.find(words) != line.npos; };
    EXPECT_GT(std::erase_if(errors, hasWords), 0u) << "nobody has logged: " << words;
}

// ---- what hands do

Vec2 GameWindowTest::MiddleOf(const Object& target) {
    const Vec2 middle = target.rect->LocalRect().Min() + target.rect->Size() / 2;
    return Canvas::Main().ToScreen(target.ToWorld({middle.x, middle.y, 0}));
}

void GameWindowTest::Tap(Object& target) { Tap(MiddleOf(target)); }
void GameWindowTest::Tap(Vec2 pixels) {
    Input::Press(0, pixels);
    Run(0);
    Input::Release(0, pixels);
    Run(0);
}

void GameWindowTest::Drag(Vec2 from, Vec2 to) {
    Input::Press(0, from);
    Run(0);
    Input::Move(0, to);
    Run(0);
    Input::Release(0, to);
    Run(0.5);
}

void GameWindowTest::Type(std::string_view field, std::string_view text) {
    Tap(field);
    Input::Type(std::string(text));
    Run(0);
}

}
