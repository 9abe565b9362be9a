/*
 * Spins the free and the super wheel and watches their movement, their button, their price and
 * what happens when a video, a reply or the window itself goes missing. Answer prepares the reply
 * to the next spin: the place to stop at, the prize and the wheel's state afterwards. A tap on
 * "spin" sends the request, the table turns and comes to rest, and the prize is then shown.
 * Several tests step through time in small pieces, because what they check holds just during the
 * turning.
 */
#include "common/records/WheelRecords.h"
#include "engine/canvas/Image.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/makers/services/TestVideos.h"
#include "game/rewards/WheelTableView.h"
#include "game/ui/openings/WheelWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace game;

namespace {

// Ten places share the circle, so each takes 36 degrees.
constexpr int kPlaces = 10;

class WheelTest : public GameWindowTest {
protected:
    // The tests read and change the wheels' info through pointers, so it has to be filled before
    // they begin.
    WheelTest() { Windows::FillSample(EWindow::Wheel); }

    void OpenWheel(EWheelType type) { Open(EWindow::Wheel, ShowOption::Data(WheelWindowData{type})); }
    const WheelTableView& Table(const char* page) {
        return NeedChild(Find("pages"), page).Need<WheelTableView>();
    }
    // Now, with what the server knows afterwards.
    void Answer(int place, WheelInfo after, RewardItem prize = {.type = ERewardItemType::Coin, .num = 7}) {
        ReplyTo("SpinReceive", WheelSpinResult{after, place, {prize}});
    }
    // From now on the free wheel's next spin costs a video.
    WheelInfo UseVideoWheel(int spinsLeft, std::int64_t secondsToWait = 0) {
        WheelInfo wheel = *wheels.freeWheelInfo;
        wheel.spinType = EWheelSpinType::Ad;
        wheel.adRemainCnt = spinsLeft;
        wheel.adRemainCD = secondsToWait;
        wheels.UpdateWheelData(wheel);
        return wheel;
    }
    // Counts requests, not prizes: a spin that failed is in it too.
    int Spins() const { return TimesAsked("SpinReceive"); }

    WheelDataKeeper& wheels = *Module<WheelDataKeeper>::Instance();
    UserInfoKeeper& player = Player();
};

}

// Lets the wheel win at each place in turn and measures its speed frame by frame. It must not
// jump, must slow down for more than a second and must stop at the middle of the place.
TEST_F(WheelTest, ComesToRestAtThePlaceThatHasWon) {
    constexpr float kFrame = 0.05f;
    OpenWheel(EWheelType::FreeWheel);
    const WheelTableView& table = Table("free");
    for (int place = 0; place < kPlaces; place++) {
        SCOPED_TRACE(place);
        Answer(place, *wheels.freeWheelInfo);
        Tap("spin");
        float angle = table.Angle(), speed = 0; // degrees, and degrees in a frame
        float slowing = 0;                      // seconds
        const auto accelerate = [&] {           // in the next frame; gives the change of speed
            Run(kFrame);
            const float before = speed;
            // The angle falls while the wheel turns and may wrap around. Adding 720 keeps the
            // difference positive: from 10 to 350 degrees it is 380, which leaves a step of 20.
            speed = std::fmod(angle - table.Angle() + 720, 360.f);
            angle = table.Angle();
            // The small margin keeps rounding from being counted as slowing down.
            if (speed < before - 0.01f) slowing += kFrame;
            return speed - before;
        };
        // The start from rest is left out of the check for jumps: two frames pass before changes
        // of speed are judged.
        accelerate();
        accelerate();
        // 300 frames of 0.05 seconds allow 15 seconds; a wheel that still turns then fails the
        // check of its place.
        for (int frames = 0; speed > 0.01f && frames < 300; frames++)
            ASSERT_LT(std::abs(accelerate()), 1) << "it jumps";
        EXPECT_GT(slowing, 1);
        // The remainder is the shortest way round, with its sign, so 359.95 degrees count as 0.05
        // away from 0 and not as a whole turn.
        EXPECT_NEAR(std::remainder(table.Angle() - float(place) * 36, 360.f), 0, 0.1);
        CloseReward();
    }
}

TEST_F(WheelTest, TheButtonShinesWhileItCanBePressed) {
    const auto shines = [&] {
        const auto& button = Find("spin").Need<Image>();
        // The shine comes and goes, so one look isn't enough. It is watched for up to 80 frames
        // and counts if it is seen in one of them.
        for (int frames = 0; frames < 80; frames++) {
            Run(0);
            if (button.shine > 0) return true;
        }
        return false;
    };
    OpenWheel(EWheelType::FreeWheel);
    EXPECT_TRUE(shines());
    Answer(3, *wheels.freeWheelInfo);
    Tap("spin");
    // The wheel is turning now, so the button must stay dull until the prize has been closed.
    EXPECT_FALSE(shines());
    CloseReward();
    Run(3);
    EXPECT_TRUE(shines());
}

// The next spin would cost a video and there are none, so the label points to tomorrow although 3
// spins are left. A tap must do nothing, not even bring a tip.
TEST_F(WheelTest, WithoutVideosTheNextFreeSpinIsTomorrows) {
    wheels.freeWheelInfo->spinType = EWheelSpinType::Ad;
    wheels.freeWheelInfo->adRemainCnt = 3;
    OpenWheel(EWheelType::FreeWheel);
    EXPECT_EQ(TextOf("cost"), "Back tomorrow");
    TapAndWait("spin");
    EXPECT_EQ(Tip(), "");
}

// The spin costs 50: of 60 cash 10 remain, and the prize of 20 makes 30. The player's data has the
// 30 at once, while the window shows 10 until the prize has been seen.
TEST_F(WheelTest, ThePriceIsSeenFirstAndThePrizeWhenItIsWon) {
    player.UpdateCurrencies(0, 60);
    OpenWheel(EWheelType::SuperWheel);
    Answer(3, *wheels.superWheelInfo, {.type = ERewardItemType::Cash, .num = 20});
    TapAndWait("spin", 3);
    EXPECT_EQ(player.cash, 30);
    EXPECT_EQ(TextOf("cash"), "10");
    Back(7); // it goes on
    CloseReward();
    Run(4);
    EXPECT_EQ(TextOf("cash"), "30");
    // 30 cash don't pay for a spin of 50, so no second request may go out.
    TapAndWait("spin"); // beyond the player's means
    EXPECT_EQ(Spins(), 1);
}

// Two failures, two ways on: after a server error the message's button spins again, and after a
// wrong wheel id the wheels are asked for anew and the player taps again.
TEST_F(WheelTest, AfterAFailureItCanBeSpunAgain) {
    const std::int64_t before = player.coin;
    OpenWheel(EWheelType::FreeWheel);
    ReplyTo("SpinReceive", EErrorCode::ServerInnerError);
    TapAndWait("spin");
    Answer(1, *wheels.freeWheelInfo);
    Tap("ok"); // of the message: once more
    Run(10);
    CloseReward();
    EXPECT_EQ(player.coin, before + 7);

    ReplyTo("SpinInfo", WheelDataResponse{{*wheels.freeWheelInfo}});
    ReplyTo("SpinReceive", EErrorCode::WheelUuidError);
    TapAndWait("spin");
    // The request for the wheels must follow the refused spin by itself.
    EXPECT_EQ(received.back().route, "SpinInfo");
    Answer(1, *wheels.freeWheelInfo);
    TapAndWait("spin");
    // The failed spin, its repetition, the refused one and the last one make 4. One error is
    // logged for them, so the refusal passes quietly.
    EXPECT_EQ(Spins(), 4);
    EXPECT_EQ(errors.size(), 1);
    ExpectError("error_popup ServerInnerError");
}

TEST_F(WheelTest, AVideoPaysOnlyOnceItIsWatched) {
    // The first video is broken off and the second is watched to its end, in this order.
    TestVideos::Use({EVideoEnd::CutShort, EVideoEnd::Watched});
    const WheelInfo wheel = UseVideoWheel(2, 5);
    // Opened without naming a page. The free wheel still waits 5 seconds, so the window chooses
    // the super wheel.
    Open(EWindow::Wheel);
    EXPECT_TRUE(NeedChild(Find("pages"), "super").IsActive()) << "the free wheel rests";
    TapAndWait("other");
    // Too early: the 5 seconds aren't over, and the tap must send nothing.
    Tap("spin");
    EXPECT_EQ(Spins(), 0);
    Run(5);
    EXPECT_EQ(wheels.GetWheelDotCount(), 1);
    Answer(0, wheel);
    TapAndWait("spin");
    EXPECT_EQ(Spins(), 0);
    Run(10); // another one is fetched
    TapAndWait("spin");
    EXPECT_EQ(Spins(), 1);
}

// The button must rest from the tap through the video and the answer, which comes 2 seconds late,
// into the turning. It is checked every tenth of a second for 6 seconds.
TEST_F(WheelTest, AVideosSpinRestsTheButton) {
    TestVideos::Use();
    const WheelInfo wheel = UseVideoWheel(2);
    OpenWheel(EWheelType::FreeWheel);
    Run(10); // a video is there
    Answer(0, wheel);
    transport.SpoilNext("SpinReceive", Spoil::Delay, 2);
    const auto& button = Find("spin").Need<Button>();
    ASSERT_TRUE(button.IsInteractable());
    Tap("spin");
    for (int tenths = 0; tenths < 60; tenths++) {
        Run(0.1);
        ASSERT_FALSE(button.IsInteractable()) << tenths;
    }
    EXPECT_EQ(Spins(), 1);
}

// The wheel's data changes while the window is open, and the label must follow without a tap.
TEST_F(WheelTest, ANewDayBringsTheFreeSpinBack) {
    TestVideos::Use();
    WheelInfo wheel = UseVideoWheel(2);
    OpenWheel(EWheelType::FreeWheel);
    EXPECT_EQ(TextOf("cost"), "Watch to spin");
    wheel.spinType = EWheelSpinType::Free;
    wheels.UpdateWheelData(wheel);
    Run(0.1);
    EXPECT_EQ(TextOf("cost"), "Free spin");
}

TEST_F(WheelTest, NothingBeginsOnAPageThatSlidesAway) {
    Answer(3, *wheels.freeWheelInfo);
    OpenWheel(EWheelType::FreeWheel);
    // Taken from the free page by name, because another page slides in and has a button of the
    // same kind.
    Object& spin = NeedDeep(NeedChild(Find("pages"), "free"), "spin");
    // Just 0.05 seconds, so that the page is still sliding and its button still active when it is
    // tapped.
    TapAndWait("other", 0.05);
    ASSERT_TRUE(spin.IsActive());
    TapAndWait(spin, 3);
    EXPECT_EQ(Spins(), 0);
    Back();
    EXPECT_FALSE(IsOpen(EWindow::Wheel));
}

// The back key can't close a turning wheel, but the game can take its popups away. The prize must
// then still come to the front, and a wheel opened later must take touches again.
TEST_F(WheelTest, WhatWasWonIsShownEvenIfTheWheelLeaves) {
    Answer(3, *wheels.freeWheelInfo);
    OpenWheel(EWheelType::FreeWheel);
    TapAndWait("spin");
    Back();
    EXPECT_TRUE(IsOpen(EWindow::Wheel)) << "the key waits for the prize";
    EXPECT_EQ(ui->InFront(), EFront::Popup);
    ClosePopups();
    EXPECT_EQ(ui->InFront(), EFront::Reward);
    CloseReward();
    OpenWheel(EWheelType::FreeWheel);
    EXPECT_TRUE(ui->Front()->IsInteractable());
}

TEST_F(WheelTest, MayEndWithTheGameWhileItTurns) {
    Answer(3, *wheels.freeWheelInfo);
    OpenWheel(EWheelType::FreeWheel);
    TapAndWait("spin");
    // Removes the window in the middle of a turn, so whatever is still running must cope with its
    // object being gone.
    Destroy(ui->GetPopupWindow(EWindow::Wheel)->Owner());
    EXPECT_EQ(Spins(), 1); // and nothing is logged
}
