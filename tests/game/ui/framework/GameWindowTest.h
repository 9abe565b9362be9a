// Windows as players have them: the game's own layouts, texts and tables, and SampleGame's player.
//
//     TEST_F(GameWindowTest, SettingsTurnTheSoundOff) {
//         Open(EWindow::Setting);
//         Tap("sound");
//         EXPECT_EQ(Preferences::soundVolume, 0);
//     }
//
// Requests reach the TestServer: ReplyTo("InboxList", mails), ReplyTo("InboxList",
// EErrorCode::ServerInnerError), transport.SpoilNext("InboxList", Spoil::Delay, 5).
#pragma once
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "game/boot/SampleGame.h"
#include "game/core/util/Need.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "tests/game/api/TestServer.h"

#include <gmock/gmock.h>

namespace game {

class GameWindowTest : public testing::Test, protected TestServer {
protected:
    GameWindowTest();
    ~GameWindowTest() override; // whatever was logged as an error, and isn't expected, fails the test

    // As the game opens it. It has entered when this returns.
    WindowBase& Open(EWindow id, ShowOption option = {});
    void Run(double seconds);      // in frames of 0.05 s, as many as fit in there; one at least
    void Back(double seconds = 1); // the key, and so long for what it does

    // ---- what is there. These throw when there is no such thing.
    // In the popup on top or, without one, in the page: "ok", or "panel/sheet/title", of which "panel" may
    // lie at any depth.
    engine::Object& Find(std::string_view path);
    engine::Object& FindText(std::string_view text); // that is seen
    std::string TextOf(std::string_view path);
    static std::string TextOf(const engine::Object& whole, std::string_view part); // which lies at any depth
    bool IsSeen(std::string_view path) { return Find(path).IsActive(); }
    std::string Tip(); // the notice on the screen, or nothing
    EWindow Front();   // the popup on top or, without one, the page
    EWindow Shown();   // the page, whatever lies above it
    bool IsOpen(EWindow popup) const { return ui->GetPopupWindow(popup); }
    engine::Object& Gains(); // the panel above all windows, with what was gained; also while it is hidden
    std::string Written(std::string_view field) { return Find(field).Need<engine::InputField>().Value(); }

    // ---- what hands do. A finger reaches only what is seen and free.
    static engine::Vec2 MiddleOf(const engine::Object& target); // in pixels
    void Tap(engine::Vec2 pixels);
    void Tap(engine::Object& target);
    void Tap(std::string_view path) { Tap(Find(path)); }
    void TapAndWait(auto&& target, double seconds = 1) { // for what follows
        Tap(target);
        Run(seconds);
    }
    void CloseReward() { // once that can be done
        Run(2);
        TapAndWait(Gains());
    }
    void ClosePopups() {
        ui->CloseAllPopupWindow();
        Run(1);
    }
    void Drag(engine::Vec2 from, engine::Vec2 to); // in pixels; and half a second, for what follows
    void Type(std::string_view field, std::string_view text);
    void Write(std::string_view field, const std::string& text) { // in place of what is there
        Find(field).Need<engine::InputField>().Set(text);
    }

    // Forgets the logged errors with these words. Without any, the test fails; as it does for all others.
    void ExpectError(std::string_view words);

    engine::TempFolder folder;       // of the player
    std::vector<std::string> errors; // that were logged
    std::unique_ptr<SampleGame> game;
    UIManager* ui = nullptr;

private:
    void StartGame();
    void AnswerLobby();

    std::filesystem::path writableBefore;
};

}
