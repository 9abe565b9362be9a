// The real interface, with test windows in place of three of the game's. They tell what they go through:
//
//     TEST_F(WindowTest, APopupOpensAndCloses) {
//         ui->ShowPopupWindow(kA);
//         EXPECT_EQ(Story(), "+A A!"); // it began to enter, and was there
//         ui->GetPopupWindow(kA)->Close();
//         EXPECT_EQ(Story(), "-A A."); // it began to leave, and was gone
//     }
#pragma once
#include "engine/base/Concat.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/World.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Need.h"
#include "game/ui/framework/UIManager.h"

#include <gmock/gmock.h>

namespace game {

class WindowTest : public testing::Test {
protected:
    static constexpr EWindow kA = EWindow::Login, kB = EWindow::Rank, kC = EWindow::Rate; // the test windows

    WindowTest();
    ~WindowTest() override;

    static void Frames(int count, float seconds = 0.02f);
    // What the test windows have told since it was last asked for, after some frames. "+A=text" tells what A
    // was opened with.
    static std::string Story();
    static ShowOption WithText(std::string text) { return ShowOption::Data(std::move(text)); }
    // The window has this class until the test ends, and a layout that is a button called "go".
    template <class T> void UseFor(EWindow id) { UseFor(id, Windows::MakeKind<T>()); }
    void UseFor(EWindow id, Windows::Kind kind) { former.try_emplace(id, Windows::Register(id, kind)); }
    template <class T> T& ShowPageAs(EWindow id) { // of this class; it still enters
        UseFor<T>(id);
        ui->ShowWindow(id);
        return dynamic_cast<T&>(Page());
    }

    // All layouts are what this says from now on, by their paths; the game's theme stays.
    static void SetLayouts(const std::function<std::string(std::string_view path)>& textOf);
    engine::Object& Build(const std::string& layout); // in front of all windows, and runs a frame

    // ---- what is there. These throw when there is no such thing.
    WindowBase& Page() const; // that is on top
    engine::Object& Find(std::string_view name) const { return NeedDeep(ui->Owner(), name); }
    std::string MessageText() const; // of the message that is open

    // ---- what hands do
    static void Tap(engine::Vec2 place);
    static void Drag(engine::Vec2 from, engine::Vec2 way, int steps); // a frame each
    void Click(const char* widget) const;                             // in its middle
    static void PressBack(int framesAfter);
    void Answer(const char* button) const;        // to a message, and waits until the next one is there
    static void LetMessagesOpen() { Frames(60); } // or close

    static inline std::string story;
    static inline std::function<void(WindowBase&)> reaction; // of the next test window that enters

    engine::TempFolder folder;       // of the settings
    std::vector<std::string> loaded; // layouts of test windows, each time one was read
    UIManager* ui = nullptr;
    int opens = 0, closes = 0; // of all windows

private:
    template <char name> class TestWindow;

    std::map<EWindow, Windows::Kind> former; // of the windows that have another class here
    engine::Connection opened, closed;
};

}
