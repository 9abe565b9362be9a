#include "WindowTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/scene/Layout.h"
#include "game/data/keepers/UserInfoKeeper.h"

using namespace engine;

namespace game {

template <char name> class WindowTest::TestWindow final : public WindowBase {
    static void Tell(std::string before, std::string after) {
        story += (story.empty() ? "" : " ") + before + name + after;
    }
    void OnEnterBegin(const std::any& data) override {
        auto* text = std::any_cast<std::string>(&data);
        Tell("+", text ? "=" + *text : "");
        if (const auto react = std::exchange(reaction, {})) react(*this);
    }
    void OnEnterEnd(const std::any&) override { Tell("", "!"); }
    void OnLeaveBegin() override { Tell("-", ""); }
    void OnLeaveEnd() override { Tell("", "."); }
};

WindowTest::WindowTest() {
    UseFor<TestWindow<'A'>>(kA);
    UseFor<TestWindow<'B'>>(kB);
    UseFor<TestWindow<'C'>>(kC);
    Settings::Open(folder / "settings.json");
    Clock::SetStepped(true);
    Layout::TakeProblems();
    Layout::SetSource([this](std::string_view path) -> std::optional<std::string> {
        for (const auto& [id, kind] : former) {
            const char* layout = GetString(id);
            if (!layout || path != Concat("Window/", layout)) continue;
            loaded.push_back(std::string(path));
            return "<box><button name='go'/></box>";
        }
        return ReadFile(Assets::PackageFolder() / "layouts" / (std::string(path) + ".xml"));
    });
    ui = &UIManager::Instance();
    story.clear();
    opened = SignalMgr::Subscribe<EGameEvent::OnWndOpen>([this] { opens++; });
    closed = SignalMgr::Subscribe<EGameEvent::OnWndClose>([this] { closes++; });
}

WindowTest::~WindowTest() {
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    Module<UserInfoKeeper>::Destroy(); // some tests need a player
    World::Quit();
    Layout::SetSource({});
    Clock::SetStepped(false);
    for (const auto& [id, kind] : former) Windows::Register(id, kind);
    reaction = {};
}

void WindowTest::Frames(int count, float seconds) {
    while (count--) {
        Input::NextFrame();
        World::RunFrame(seconds, false);
    }
}

std::string WindowTest::Story() {
    Frames(3);
    return std::exchange(story, {});
}

void WindowTest::SetLayouts(const std::function<std::string(std::string_view)>& textOf) {
    const auto theme = ReadFile(Assets::PackageFolder() / "layouts/theme.xml");
    Layout::SetSource(
        [=](std::string_view path) { return path == "theme" ? theme : std::optional(textOf(path)); });
}

Object& WindowTest::Build(const std::string& layout) {
    SetLayouts([layout](std::string_view) { return layout; });
    Object* built = Instantiate("Test", &ui->Owner());
    if (!built) throw Fault("the layout has a mistake");
    Frames(1);
    return *built;
}

WindowBase& WindowTest::Page() const {
    if (WindowBase* page = ui->GetTop()) return *page;
    throw Fault("there is no page");
}

std::string WindowTest::MessageText() const { return NeedInside<engine::Text>(Find("content")).Shown(); }

// ---- what hands do

void WindowTest::Tap(Vec2 place) {
    Input::Press(0, place);
    Frames(1);
    Input::Release(0, place);
    Frames(1);
}

void WindowTest::Drag(Vec2 from, Vec2 way, int steps) {
    Input::Press(0, from);
    for (int step = 1; step <= steps; step++) {
        Frames(1);
        Input::Move(0, from + way * (float(step) / float(steps)));
    }
    Frames(1);
    Input::Release(0, from + way);
    Frames(1);
}

void WindowTest::Click(const char* widget) const { Tap(Canvas::Main().ToScreen(Find(widget).Position())); }

void WindowTest::PressBack(int framesAfter) {
    Input::PressKey({Key::Back});
    Frames(framesAfter);
}

void WindowTest::Answer(const char* button) const {
    Click(button);
    LetMessagesOpen();
}

}
