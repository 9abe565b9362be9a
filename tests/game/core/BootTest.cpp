/*
 * Starts the game in a temporary folder and leads it frame by frame through start, restarts, play,
 * pause and quitting. A scene with nothing but GameBoot begins it, and from there the game's own
 * states, modules and scenes do the work. Most of what is checked is global, such as the state
 * manager, the modules and the settings, so each test quits the world and puts back what the game
 * has changed. How many frames pass between two steps matters: several tests act while a scene is
 * still loading or going.
 */
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/FileLock.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Button.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "game/boot/GameBoot.h"
#include "game/boot/states/MatchPlayState.h"
#include "game/core/providers/PushService.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/SceneManager.h"
#include "game/core/util/Need.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/GameRequestManager.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/UIManager.h"

#include <gmock/gmock.h>

using namespace game;
using engine::World;

static std::size_t CountObjects(const engine::Object& root) {
    std::size_t count = 1;
    for (const auto& child : root.Children()) count += CountObjects(*child);
    return count;
}
// Counts through all loaded scenes, so that whatever a restart leaves behind shows up as a higher
// number.
static std::size_t CountAllObjects() {
    std::size_t count = 0;
    for (const engine::Scene* scene : engine::Scene::All())
        for (const auto& root : scene->Roots()) count += CountObjects(*root);
    return count;
}

// The game has just been started, without a server. Its first frame has passed; it runs after three more.
class BootTest : public testing::Test {
protected:
    // Folder, clock and layouts have to be set before the scene loads, since the game begins with
    // its first frame. writableBefore is a member and has noted the old folder by then.
    BootTest() {
        engine::Assets::SetFolders({}, folder / "data");
        engine::Clock::SetStepped(true);
        // Only the boot scene is replaced. Other layouts come from the package, and one that isn't
        // there gives an empty optional.
        engine::Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
            if (path == "Scene/Boot")
                return "<scene><object name='boot'><GameBoot debugLog='true'/></object></scene>";
            return engine::ReadFile(engine::Assets::PackageFolder() / "layouts" /
                                    (std::string(path) + ".xml"));
        });
        engine::Scene::Load("Boot", engine::LoadMode::Single);
        Frames(1);
    }
    // The world quits while the game's folder and layouts are still in place, and then gets one
    // more frame. Physics is set back as well, since the running game turns its automatic steps
    // off.
    ~BootTest() override {
        World::Quit();
        Frames(1);
        engine::Layout::SetSource({});
        engine::Clock::SetStepped(false);
        engine::Localization::Clear();
        engine::Physics::SetAutomatic(true);
        engine::Assets::SetFolders({}, writableBefore);
    }
    static void Frames(int count) { // 50 for each second
        while (count-- > 0) World::RunFrame(0.02f, false);
    }
    static StateManager& States() { return *GameFramework::gameStateManager(); }
    static void BeginPlay() { States().PushState(GetString(EGameState::SinglePlay)); }
    static void BackToLobby() {
        States().PopToState(GetString(EGameState::Running));
        SignalMgr::Raise<EGameEvent::EnterMainLobby>();
    }
    std::string Log() const { return engine::ReadFile(folder / "data/log.txt").value_or(""); }

    engine::TempFolder folder;
    std::filesystem::path writableBefore = engine::Assets::WritableFolder();
};

TEST_F(BootTest, GoesFromInitializeToRunning) {
    EXPECT_TRUE(IsGameState(EGameState::Initialize));
    EXPECT_FALSE(Module<GameRequestManager>::Instance());
    Frames(3);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_FALSE(engine::Physics::IsAutomatic());
    const std::string log = Log();
    std::size_t place = 0;
    for (const char* next :
         {"SceneManager", "WebRequestManager", "GameInitializeState enter", "UserInfoKeeper",
          "EquipDataKeeper", "GameDataHub", "MatchInfoKeeper", "GameRequestManager"}) { // in this order
        // Each search begins where the last name was found, so a module that came too early isn't
        // found any more and fails the test.
        place = log.find(next, place);
        ASSERT_NE(place, log.npos) << next;
    }
    EXPECT_TRUE(Module<SceneManager>::Instance()->equipDisplayScene);
}

TEST_F(BootTest, DelayedCallsEndWithWhoeverWaits) {
    std::string called;
    engine::Object& lasting = engine::Object::Create("lasting");
    engine::Object& ending = engine::Object::Create("ending");
    // 0.1 seconds are five frames: after three nothing may have been called, after seven it must
    // have been. The task of the destroyed object never gets there.
    engine::StartTask(lasting, DelayCall(0.1f, [&] { called += 'l'; }));
    engine::StartTask(lasting, DelayCall(0.1f, {})); // calls nobody
    engine::StartTask(ending, DelayCall(0.1f, [&] { called += 'e'; }));
    engine::Destroy(ending);
    Frames(3);
    EXPECT_EQ(called, "");
    Frames(4);
    EXPECT_EQ(called, "l");
}

TEST_F(BootTest, RestartsFromAnywhere) {
    Frames(3);
    GameFramework::IsLoginSuccess = true;
    States().PushState(GetString(EGameState::MatchPlay));
    // The restart takes effect within the call: the state is Initialize, and the match's module is
    // gone before another frame.
    GameFramework::ReloadGame();
    EXPECT_TRUE(IsGameState(EGameState::Initialize));
    EXPECT_FALSE(Module<NewMatchPlay>::Instance());
    EXPECT_FALSE(GameFramework::IsLoginSuccess);

    int restarts = 0;
    // Restarts from within the signal that the showcase has loaded, in the middle of the start.
    // The first ten calls restart and the eleventh lets the game go on, hence 11. The 100 frames
    // only keep a failing test from running forever.
    const auto restarting = SignalMgr::Subscribe<EGameEvent::OnEquipSceneLoad>([&] {
        if (restarts++ < 10) GameFramework::ReloadGame();
    });
    for (int i = 0; i < 100 && restarts <= 10; i++) Frames(1);
    EXPECT_EQ(restarts, 11);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    Frames(2);
    EXPECT_EQ(engine::Scene::All().size(), 3u) << "the persistent one, the first one and the showcase";
    EXPECT_THAT(Log(), testing::Not(testing::HasSubstr("recreated")));
}

TEST_F(BootTest, RestartsWithOpenWindowsAndKeepsNothing) {
    Frames(5);
    // Counted after five frames, as after each restart below, so that equal moments are compared.
    const std::size_t objects = CountAllObjects();
    for (int restarts = 0; restarts < 10; restarts++) {
        EXPECT_TRUE(IsGameState(EGameState::Running));
        EXPECT_EQ(CountAllObjects(), objects);
        UIManager& ui = UIManager::Instance();
        ui.LoadUserOperationUI();
        ui.ShowReward(RewardItem{});
        ui.ShowCommonPopup("", "", "restart", "", GameFramework::ReloadGame);
        Frames(2);
        const WindowBase* popup = ui.GetPopupWindow(EWindow::CommonPopup);
        ASSERT_TRUE(popup);
        // The restart is called by a button of the very window that it closes. No window may be
        // left when Click returns.
        NeedDeep(popup->Owner(), "ok").Need<engine::Button>().Click();
        EXPECT_TRUE(IsGameState(EGameState::Initialize));
        EXPECT_EQ(ui.currentPopupWindowCount(), 0);
        Frames(5);
    }
}

TEST_F(BootTest, ASignInElsewhereLeadsBackToTheStart) {
    Frames(5);
    // An empty token and the same one again change nothing. The empty one at the end doesn't make
    // the game forget "mine" either, so "other" is still a different sign-in.
    for (const char* token : {"", "mine", "mine", ""}) Player().RefreshLoginToken(token);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    Player().RefreshLoginToken("other");
    EXPECT_TRUE(IsGameState(EGameState::Initialize));
    Frames(5);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_NE(GameFramework::reloadNotice, "") << "says why once the server has answered";
}

TEST_F(BootTest, RestartsOnceWhenWhatEndsAsksForItToo) {
    Frames(3);
    // The last argument is called when the window ends, which the restart itself brings about. So
    // ReloadGame is called again inside ReloadGame, and the game still has to start just once.
    UIManager::Instance().ShowCommonPopup("", "", "", "", {}, {}, GameFramework::ReloadGame);
    GameFramework::ReloadGame();
    Frames(3);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_THAT(Log(), testing::Not(testing::HasSubstr("recreated")));
}

TEST_F(BootTest, DropsScenesThatARestartHasOvertaken) {
    // Goes on frame by frame to stop at the first one in Running. The scene asked for next is
    // still loading when the restart comes, and if it arrived later it would be a fourth one.
    for (int frame = 0; frame < 10 && !IsGameState(EGameState::Running); frame++) Frames(1);
    ASSERT_TRUE(IsGameState(EGameState::Running));
    Module<SceneManager>::Instance()->LoadSceneAsync("EquipDisplayScene", engine::LoadMode::Additive);
    GameFramework::ReloadGame();
    Frames(5);
    EXPECT_EQ(engine::Scene::All().size(), 3u) << "the persistent one, the first one and the showcase";
}

// Balls and pins are shown in a scene of their own, which the lobby needs and a play doesn't.
TEST_F(BootTest, TheShowcaseGivesWayToPlay) {
    Frames(3);
    const auto& scenes = *Module<SceneManager>::Instance();
    // There and back within one frame: the showcase that is going mustn't be taken for the new
    // one, or the lobby would be left without it.
    BeginPlay();
    BackToLobby(); // before the old one has gone
    Frames(1);
    EXPECT_TRUE(scenes.equipDisplayScene);
    BeginPlay();
    EXPECT_FALSE(scenes.IsSceneLoaded("EquipDisplayScene"));
    BackToLobby();
    // The load that has begun can't be seen yet, but has to be given up. The two frames give it
    // time to turn up wrongly.
    BeginPlay(); // before it has loaded
    Frames(2);
    EXPECT_FALSE(scenes.IsSceneLoaded("EquipDisplayScene"));
    BackToLobby();
    Frames(1);
    EXPECT_TRUE(scenes.equipDisplayScene);
}

TEST_F(BootTest, AMatchCountsItsTimeInTheBackground) {
    Frames(3);
    Match().matchType = EMatchType::Tournament;
    States().PushState(GetString(EGameState::MatchPlay));
    auto& match = dynamic_cast<MatchPlayState&>(*States().CurrentState());
    Preferences::licenseAgreed = true;
    World::Pause(true);
    // Reads the settings from the file again, so the value can only come from what the pause has
    // saved.
    engine::Settings::Open(folder / "data/settings.json");
    EXPECT_TRUE(Preferences::licenseAgreed) << "saved in the background";
    engine::Clock::Advance(30);
    // If it counted, the absence would begin anew here, and the 30 seconds would be lost.
    World::Pause(true); // a second time changes nothing
    World::Pause(false);
    World::Pause(false);
    EXPECT_NEAR(match.leaveDuration, 30, 0.001);
    match.MinusLeaveDuration(-5);
    // 40 is more than the time that is left, which stops at 0 and doesn't become negative.
    match.MinusLeaveDuration(40);
    EXPECT_EQ(match.leaveDuration, 0);
    // Leaving the match has counted one tournament and no ladder match.
    States().PopState();
    EXPECT_EQ(Preferences::TournamentCount, 1);
    EXPECT_EQ(Preferences::MainLadderCount, 0);
}

TEST_F(BootTest, ASecondGameTouchesNothingAndSaysSo) {
    World::Quit();
    // The first game has to quit before its lock can be taken. This one is held until the test
    // ends, as by another game that runs. Log and settings are removed so that new ones would be
    // noticed.
    const engine::FileLock other(folder / "data/game.lock");
    std::filesystem::remove(folder / "data/log.txt");
    std::filesystem::remove(folder / "data/settings.json");
    engine::Scene::Load("Boot", engine::LoadMode::Single);
    Frames(10);
    EXPECT_FALSE(GameFramework::gameStateManager());
    EXPECT_TRUE(UIManager::Instance().GetPopupWindow(EWindow::CommonPopup));
    // Pausing and quitting are when a game saves, so both are tried before the folder is looked
    // at.
    World::Pause(true);
    World::Quit();
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "data"), {}), 1) << "the lock alone";
}

TEST_F(BootTest, ThePlayerHearsOnceThatNothingCanBeSaved) {
    Frames(200);
    const std::filesystem::path settings = folder / "data/settings.json";
    std::filesystem::remove(settings);
    // A folder with something in it stands where the file belongs, so the settings can be neither
    // written nor moved there.
    std::filesystem::create_directories(settings / "in the way");
    UIManager& ui = UIManager::Instance();
    const auto messageAfterChange = [&] { // null: there is none
        Preferences::FunCount = Preferences::FunCount + 1;
        // 40 seconds, so that the change has had time to be saved and the message to come.
        Frames(2000);
        WindowBase* popup = ui.GetPopupWindow(EWindow::CommonPopup);
        return popup && popup->IsShown() ? popup : nullptr;
    };
    EXPECT_TRUE(messageAfterChange());
    ui.CloseAllPopupWindow(); // as when a match begins
    WindowBase* again = messageAfterChange();
    ASSERT_TRUE(again) << "nobody has read it";
    // Going back is what counts as having read it. Closing all windows, as above, doesn't, and the
    // message came again.
    again->GoBack();
    EXPECT_FALSE(messageAfterChange());
    std::filesystem::remove_all(settings);
    EXPECT_FALSE(messageAfterChange());
    engine::Settings::Open(settings);
    // Each of the four calls has added one, and three of them while nothing could be saved.
    EXPECT_EQ(Preferences::FunCount, 4) << "kept until it could be saved";
}

// Never has an id, and fails.
class BrokenPushService : public PushService {
public:
    void RequestIds(IdsHandler answer) override {
        asked++;
        // Answers within the call itself, before RequestIds returns, so whoever asks has to be
        // ready for that.
        answer("", "");
    }
    void ClearNotifications() override { throw std::runtime_error("on purpose"); }
    // Static, since the service is given away to PushService and can't be asked afterwards.
    static inline int asked = 0;
};

TEST_F(BootTest, StartsWhateverThePushServiceDoes) {
    // The game of the fixture has started without this service. It has to quit, and the service
    // has to be there before the scene loads again. FreshDevice takes it away after the test.
    World::Quit();
    BrokenPushService::asked = 0;
    PushService::Provide(std::make_unique<BrokenPushService>());
    engine::Scene::Load("Boot", engine::LoadMode::Single);
    Frames(5);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    Frames(2000); // 40 seconds
    // Empty ids make the game ask again, but not in every frame: 50 times in 2005 frames.
    EXPECT_EQ(BrokenPushService::asked, 50);
}
