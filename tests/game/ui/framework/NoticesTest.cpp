// What says that the game waits, and short notices: both lie above all windows.
#include "WindowTest.h"

#include "engine/canvas/TouchTarget.h"
#include "game/net/IRequest.h"

using namespace engine;

namespace game {

// Checks when the sign of waiting and the short notices appear and go, by playing frames of a
// chosen length and adding up their seconds. Requests are plain objects whose `isOpen` the test
// switches off to end them. What holds back touches and what shows the spinner are asked apart,
// since the first comes at once and the second after a delay.
class WaitingTest : public WindowTest {
protected:
    struct TestRequest final : IRequest {
        bool isOpen = true;
        void Abort() override { isOpen = false; }
        bool Requesting() const override { return isOpen; }
        std::string Name() const override { return "Test"; }
    };
    bool HasSpinner() const { return Find("spinner").IsActiveSelf(); }
    // So that nothing below does.
    static bool TakesTouches() { return CanvasInput::ObjectAt({1, 1}) != nullptr; }

    TestRequest first, second;
};

TEST_F(WaitingTest, ARequestThatCoversNothingIsToldOfAfterTwoSeconds) {
    ui->WaitNetmessageLoading(nullptr);
    ui->TellOfWaiting(&first);
    Frames(1);
    EXPECT_FALSE(ui->loadingShow()) << "what is open goes on";
    EXPECT_FALSE(TakesTouches());
    // 20 frames of 0.15 make 3 seconds, well past the two.
    Frames(20, 0.15f);
    EXPECT_TRUE(HasSpinner());
    ui->ShowCommonPopupOK("", "Leave?", "ok");
    Frames(1);
    EXPECT_FALSE(HasSpinner()) << "nothing is drawn over a question";
}

TEST_F(WaitingTest, SeveralRequestsAreOneWait) {
    ui->WaitNetmessageLoading(&first);
    EXPECT_TRUE(ui->loadingShow());
    Frames(10, 0.15f);
    ui->WaitNetmessageLoading(&second);
    first.isOpen = false;
    // 1.5 seconds have gone by before the second request; 0.4 more make 1.9, and the next frame
    // 2.1. Counted from the second request it would be just 0.6, so the clock must not start anew.
    Frames(2, 0.2f);
    EXPECT_FALSE(HasSpinner());
    Frames(1, 0.2f);
    EXPECT_TRUE(HasSpinner()) << "two seconds after the first of them";
    second.isOpen = false;
    Frames(1);
    EXPECT_FALSE(ui->loadingShow());
    EXPECT_FALSE(HasSpinner());
}

TEST_F(WaitingTest, WhatLoadsIsToldOfAfterHalfASecond) {
    const auto waiting = ui->ShowLoading();
    // 0.4 seconds are short of the half; one more frame makes 0.6.
    Frames(2, 0.2f);
    EXPECT_TRUE(TakesTouches()) << "they are held at once";
    EXPECT_FALSE(HasSpinner()) << "it would flash";
    Frames(1, 0.2f);
    EXPECT_TRUE(HasSpinner());
}

class TipTest : public WindowTest {
protected:
    std::string Shown() const {
        const Object& tip = Find("tip");
        return tip.IsActiveSelf() ? NeedDeep(tip, "label").Need<engine::Text>().Shown() : "";
    }
};

TEST_F(TipTest, NoticesWaitForEachOther) {
    ui->ShowTip("one");
    ui->ShowTip("two");
    // A short notice is still there after 2.5 seconds and has given way after 2.8.
    Frames(25, 0.1f);
    EXPECT_EQ(Shown(), "one");
    Frames(3, 0.1f);
    EXPECT_EQ(Shown(), "two");
    ui->ShowTip("three");
    // The flag puts this one before "three", which was already waiting, and takes the place of
    // "two" at once; "two" doesn't come back.
    ui->ShowTip("now", true);
    EXPECT_EQ(Shown(), "now");
    Frames(28, 0.1f);
    EXPECT_EQ(Shown(), "three");
    Frames(28, 0.1f);
    EXPECT_EQ(Shown(), "");
}

TEST_F(TipTest, ALongNoticeStaysUntilItIsRead) {
    ui->ShowTip("A long one stays for as long as it takes most people to read it.");
    // At 3.5 seconds a short notice would have gone; this one lasts longer, but not to 4.5.
    Frames(35, 0.1f);
    EXPECT_NE(Shown(), "");
    Frames(10, 0.1f);
    EXPECT_EQ(Shown(), "");
}

}
