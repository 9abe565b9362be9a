// The whole game with its own servers, without a picture: a player without progress has signed in, and the
// lobby opens.
//
//     class MyPlayTest : public PlayTest {};
//     TEST_F(MyPlayTest, ALevelBeginsWithAChoiceOfBalls) {
//         GameFramework::StartSinglePlay(0);
//         UntilShown(EWindow::Battle);
//         ...
//
// What breaks on the way is told to `servers->transport`.
#pragma once
#include "engine/base/Clock.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/play/SinglePlay.h"
#include "game/simulation/Models.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"

#include <gmock/gmock.h>

namespace game {

class PlayTest : public testing::Test {
protected:
    // After some matches, the player has some of all.
    explicit PlayTest(StageServers::Outside trusted = StageServers::Outside::Nobody, int matches = 0);
    ~PlayTest() override;

    // ---- time
    static void Frames(int count);                             // 50 of them are a second
    static void Until(const std::function<bool()>& isReached); // fails after 20 seconds
    static void UntilShown(EWindow page);                      // and it takes touches
    void BeWithoutLine(int minutes);

    // ---- the player's account
    static void SignInAnew();    // as after a restart
    static void SignInToLobby(); // the same, and closes what greets the player
    static server::PlayerId Me() { return engine::ParseNumber<server::PlayerId>(Player().userId).value(); }
    // Looks at what the server keeps of the player, or changes it. The game doesn't hear of a change before
    // it asks.
    void OnServer(const std::function<void(server::Visit&)>& visit);

    // ---- what is on the screen
    static EWindow Shown() { return UIManager::Instance().GetTop()->WindowId(); } // the page
    static engine::Object& Find(const char* name) {
        return PartOf(UIManager::Instance().GetTop()->Owner(), name);
    }
    static engine::Object& InFront(); // the popup on top or, without one, the page
    static engine::Object& FindInFront(const char* name) { return PartOf(InFront(), name); }
    static std::string TextOf(const char* label) { return Find(label).Need<engine::Text>().Shown(); }
    static engine::Object& Notice() { return NeedChild(UIManager::Instance().Owner(), "tip"); }
    static std::string Tip(); // what the notice says, or nothing while there is none
    static bool IsOpen(EWindow popup) { return UIManager::Instance().GetPopupWindow(popup); }
    static WindowBase* Question() { return UIManager::Instance().GetPopupWindow(EWindow::CommonPopup); }
    static std::string Asked();    // what the question says, or nothing
    static void UntilAsked();      // and the question takes touches
    static void CloseWhatCovers(); // by the key, until the page lies open: offers, rewards, chests
    static bool Overlap(const engine::Object& one, const engine::Object& other);

    // ---- what a finger does
    // Once the player has had the control in sight for a moment. Scrolls there.
    static void Press(engine::Object& control);
    static void Press(const char* button) { Press(Find(button)); }
    static void AnswerWith(const char* button); // to the question that is open
    static void TapTwice(const char* control);
    static void PressBack(int framesAfter = 0);

    // ---- a throw
    static constexpr int kWidth = 540, kHeight = 960; // of the screen
    static void BeginToAim();                         // the first throw of the first level
    static void PickBall();                           // one of those that are offered; then the player aims
    static void PickBallOnceOffered();
    static void PullBall(engine::Vec2 to, int heldFrames); // from below the ball to here, and holds it there
    static void ThrowBall(engine::Vec2 to, int heldFrames);
    static void FellPins(int count); // of those that stand, without the time that it takes
    static void LeavePlay();         // at once, to the page behind it

    // ---- the lane
    static RegularBowlingScene& Lane() { return *RegularBowlingScene::Instance(); }
    static int StandingPins();
    static engine::Vec3 SpotOf(int pin) { return Lane().Pins().SpotOf(pin).value(); }
    static float PinMass() { return Lane().Pins().bowlingPins().at(0)->Body().Mass(); }
    static bool PinsLookLike(int id); // whether the pins on the lane look like these
    static const engine::Object* FindSeen(std::string_view name); // of what stands in the scene; may be null
    static std::vector<const BowlingBall*> SeenBalls();
    static engine::Vec3 BallPlace() { return Lane().bowlingBall().Owner().Position(); } // of the one in play
    static engine::Vec3 Eye() { return Lane().cameraController->Owner().Position(); }
    static engine::Vec2 OnScreen(engine::Vec3 place); // in pixels
    // Lets so many frames pass, in which no ball appears, vanishes or jumps within the picture.
    static void WatchBalls(int frames);
    // The furthest that the rack moves in the picture from one frame to the next, in heights of the screen.
    static float WatchView(int frames);
    static constexpr float kGlide = 0.025f; // the most of it that doesn't look like a jump
    // Whether it covers pins, the ball or the way between them.
    static bool HidesWhatOneAimsAt(const engine::Object& shown);

    // ---- a match
    // Does in this frame what the match asks the player for: chooses a ball, pulls it and lets go.
    void TouchInMatch();
    bool plays = true; // false: the player only looks on
    int finger = 0;    // frames since the pull has begun; 0: there is none
    int pull = 270;    // how far to the right the finger goes, in pixels: 270 is straight

    engine::TempFolder folder;
    std::optional<StageServers> servers; // reset it before putting others in their place
    std::filesystem::path writableBefore = engine::Assets::WritableFolder();
};

}
