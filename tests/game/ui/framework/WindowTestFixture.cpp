/*
 * Sets up the real interface for a test and takes it down afterwards. The constructor registers
 * other kinds for three windows, keeps those it replaced in former and answers for layouts; the
 * destructor hands the kept kinds back. In between, frames run through Frames, which Click and
 * Story call themselves.
 */
#include "WindowTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Layout.h"
#include "game/core/signal/SignalMgr.h"

using namespace engine;

namespace game {

std::string story;
std::function<void(WindowBase&)> reaction;

namespace {

template <char name> class TestWindow final : public WindowBase {
    static void Note(std::string before, std::string after) {
        story += (story.empty() ? "" : " ") + before + name + after;
    }
    void OnEnterBegin(const std::any& data) override {
        // Null unless exactly a std::string was passed, so a char pointer leaves no text in the
        // note.
        auto* text = std::any_cast<std::string>(&data);
        Note("+", text ? "=" + *text : "");
        // It is emptied before it is called, so a window that enters because of it doesn't run it
        // again.
        if (reaction) std::exchange(reaction, {})(*this);
    }
    void OnEnterEnd(const std::any&) override { Note("", "!"); }
    void OnLeaveBegin() override { Note("-", ""); }
    void OnLeaveEnd() override { Note("", "."); }
};

}

WindowTest::WindowTest() {
    former[kA] = Windows::Register(kA, Windows::MakeKind<TestWindow<'A'>>());
    former[kB] = Windows::Register(kB, Windows::MakeKind<TestWindow<'B'>>());
    former[kC] = Windows::Register(kC, Windows::MakeKind<TestWindow<'C'>>());
    Settings::Open(folder / "settings.json");
    Clock::SetStepped(true);
    Layout::TakeProblems();
    Layout::SetSource([this](std::string_view path) -> std::optional<std::string> {
        // former is read at each request, so windows that UseFor adds later get the button layout
        // too.
        for (auto& [id, kind] : former)
            if (path == Concat("Window/", GetString(id))) {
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
    World::Quit();
    // The source holds this fixture's address, so it goes before the fixture does.
    Layout::SetSource({});
    Clock::SetStepped(false);
    for (auto& [id, kind] : former) Windows::Register(id, kind);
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

void WindowTest::Click(const char* widget) {
    Vec2 place = Canvas::Main().ToScreen(Find(widget)->Position());
    Input::Press(0, place);
    // The press gets a frame to itself before the release.
    Frames(1);
    Input::Release(0, place);
    Frames(1);
}

}
