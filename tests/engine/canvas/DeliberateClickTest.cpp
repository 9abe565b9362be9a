#include "engine/canvas/DeliberateClick.h"

#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {

// `pay` costs something each time that it is clicked, and isn't there yet. In its place is another button,
// which is free, and a third one stands far from both.
class DeliberateClickTest : public CanvasTest {
protected:
    DeliberateClickTest() {
        price.clicked.Connect(&price, [this] { paid++; });
        Wait(5);
    }

    void Wait(double seconds) {
        for (const double end = Clock::RealTime() + seconds - 0.001; Clock::RealTime() < end;) Frame();
    }
    void TapAfter(double seconds) { // on `pay`
        Wait(seconds);
        Tap(pay);
    }
    void Show() {
        here.SetActive(false);
        pay.SetActive(true);
    }
    void ShowUntilItIsKnown() {
        Show();
        Wait(5);
    }
    void SetPrice(const std::string& text) { PartOf(pay, "label").Need<Text>().SetText(text); }
    // What may not be meant is asked from now on, instead of paid or refused.
    void AskInDoubt() {
        guard.doubt = [this] { asked++; };
    }
    // The window goes behind others for three seconds.
    void LeaveWindow() {
        World::Focus(false);
        Wait(3);
    }
    void TapWhileItRests() { // as while a wheel turns
        price.SetInteractable(false);
        for (int tap = 0; tap < 8; tap++) TapAfter(0.2);
        price.SetInteractable(true);
    }

    struct Answer {
        int taps;       // until it has paid or asked
        double seconds; // the same
        bool isPaid;    // else it asked
    };
    // The first tap comes a pause after whatever was before.
    Answer TapUntilAnswered(float tapsPerSecond) {
        constexpr int kMost = 100;
        constexpr double kTap = 0.04; // the seconds that one takes
        const double begin = Clock::RealTime();
        const int paidBefore = paid, askedBefore = asked;
        int taps = 0;
        while (paid == paidBefore && asked == askedBefore && taps < kMost) {
            TapAfter(1 / tapsPerSecond - kTap);
            taps++;
        }
        return {taps, Clock::RealTime() - begin, paid > paidBefore};
    }

    Object& page = Build(
        "<box anchor='fill'><ComesUnasked/><button name='pay' active='false' text='10'><DeliberateClick/>"
        "</button><button name='here'/><button name='there' position='0 600'/></box>");
    Object &pay = PartOf(page, "pay"), &here = PartOf(page, "here"), &there = PartOf(page, "there");
    Button& price = pay.Need<Button>();
    DeliberateClick& guard = pay.Need<DeliberateClick>();
    int paid = 0, asked = 0;
};

// A tap pays once the player could read the price. After a tap elsewhere has brought it, that takes 0.3 s;
// after one in the same place nearly a second; and some seconds if it came or changed by itself. Sooner taps
// do nothing, and whoever goes on with them is asked.
TEST_F(DeliberateClickTest, HearsTheImpatientAndSurprisesNobody) {
    ComesUnasked& offer = page.Need<ComesUnasked>();
    const auto payThenChangeThePrice = [this](float tapsPerSecond) {
        TapUntilAnswered(tapsPerSecond);
        SetPrice("500");
    };
    struct Expected {
        float tapsPerSecond;
        bool isPaid; // else it asks
        int mostTaps;
        double soonest, latest; // seconds from the first tap's pause on
    };
    const struct {
        const char* name;
        bool isThereBefore;                               // else another button is there until the taps
        std::function<void(float tapsPerSecond)> happens; // right before the taps
        std::vector<Expected> expected;
    } cases[] = {
        {"long there", true, [&](float) { Tap(there); }, {{2, true, 1, 0, 0.6}, {8, true, 1, 0, 0.2}}},
        {"asked for elsewhere",
         false,
         [&](float) { Tap(there); },
         {{2, true, 1, 0.3, 0.6}, {4, true, 2, 0.3, 0.6}, {8, true, 3, 0.3, 0.5}}},
        {"asked for by the same finger",
         false,
         [&](float) { Tap(here); },
         {{1, true, 1, 0.9, 1.1}, {2, false, 2, 0.9, 1.1}, {4, false, 3, 0.7, 0.9}, {8, false, 5, 0.5, 0.9}}},
        {"by itself",
         false,
         [&](float) { offer.SetEnabled(true); },
         {{0.2f, true, 1, 4.9, 5.1}, // there was time to read it
          {0.5f, false, 1, 1.9, 2.1},
          {2, false, 2, 0.9, 1.1},
          {8, false, 5, 0.5, 0.9}}},
        {"another price",
         true,
         payThenChangeThePrice,
         {{0.4f, true, 1, 2.4, 2.6}, {1, false, 1, 0.9, 1.1}, {8, false, 5, 0.5, 0.9}}},
        {"after a rest",
         true,
         [&](float) { TapWhileItRests(); },
         {{1, true, 1, 0.9, 1.1}, {4, false, 3, 0.4, 0.9}}},
    };
    AskInDoubt();
    for (const auto& each : cases)
        for (const Expected& expected : each.expected) {
            SCOPED_TRACE(Concat(each.name, ", ", expected.tapsPerSecond, " taps a second"));
            SetPrice("10");
            offer.SetEnabled(false);
            pay.SetActive(each.isThereBefore);
            here.SetActive(!each.isThereBefore);
            Wait(5);
            each.happens(expected.tapsPerSecond);
            Show();
            const Answer answer = TapUntilAnswered(expected.tapsPerSecond);
            EXPECT_EQ(answer.isPaid, expected.isPaid);
            EXPECT_LE(answer.taps, expected.mostTaps);
            EXPECT_GE(answer.seconds, expected.soonest);
            EXPECT_LE(answer.seconds, expected.latest);
        }
}

// Nobody has read by then what a slow frame hides until its end.
TEST_F(DeliberateClickTest, ATapIsFromWhenTheFingerCameDown) {
    page.Need<ComesUnasked>().SetEnabled(false);
    for (const auto& [secondsIntoTheFrame, isPaid] : {std::pair(0.1, false), {0.9, true}}) {
        paid = 0;
        Show();
        Wait(0.15);
        const double touched = Clock::RealTime() + secondsIntoTheFrame;
        Input::Press(0, CenterOf(pay), touched);
        Input::Release(0, CenterOf(pay), touched);
        Clock::Advance(1); // the slow frame
        Wait(0.1);
        EXPECT_EQ(paid, isPaid ? 1 : 0) << secondsIntoTheFrame;
        pay.SetActive(false);
        Wait(5);
    }
}

TEST_F(DeliberateClickTest, ARunningNumberDoesntKeepItNew) {
    Show();
    for (int secondsLeft = 60; secondsLeft > 50; secondsLeft--) {
        SetPrice(std::to_string(secondsLeft));
        Wait(1);
    }
    SetPrice("50");
    TapAfter(0.1);
    EXPECT_EQ(paid, 1);
}

TEST_F(DeliberateClickTest, ShowsThatATapWasFelt) {
    Show();
    Input::Hover(CenterOf(pay)); // a mouse, which rests there
    Tap(pay);
    EXPECT_EQ(paid, 0);
    Frame(0.1f);
    EXPECT_GT(price.Look().scale, 1);
}

TEST_F(DeliberateClickTest, ADoubleClickPaysOnce) {
    ShowUntilItIsKnown();
    Tap(pay);
    TapAfter(0.1);
    EXPECT_EQ(paid, 1);
    TapAfter(0.5);
    EXPECT_EQ(paid, 2);
}

TEST_F(DeliberateClickTest, TwoFingersPayOnce) {
    ShowUntilItIsKnown();
    for (const int finger : {0, 1}) {
        Input::Press(finger, CenterOf(pay));
        Wait(0.1);
    }
    for (const int finger : {0, 1}) {
        Input::Release(finger, CenterOf(pay));
        Wait(0.6);
    }
    EXPECT_EQ(paid, 1);
    Tap(pay);
    EXPECT_EQ(paid, 2);
}

TEST_F(DeliberateClickTest, WhoTapsOnAfterPayingIsAsked) {
    AskInDoubt();
    ShowUntilItIsKnown();
    Tap(pay);
    for (const double pause : {0.5, 1.0, 0.7, 1.0, 0.5}) TapAfter(pause);
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(asked, 5);
    TapAfter(2.1); // the player has looked by now
    EXPECT_EQ(paid, 2);
    Wait(0.5);
    Tap(there); // the player was elsewhere meanwhile
    Tap(pay);
    EXPECT_EQ(paid, 3);
}

TEST_F(DeliberateClickTest, WhatUndoesTapsHearsNoneOfThem) {
    guard.waitsForPause = true;
    Tap(here);
    Show();
    for (int tap = 0; tap < 20; tap++) TapAfter(0.3);
    EXPECT_EQ(paid, 0);
    TapAfter(1);
    EXPECT_EQ(paid, 1);
}

TEST_F(DeliberateClickTest, AsksWhereThePriceCantBeSeen) {
    AskInDoubt();
    pay.SetActive(true);
    const float height = pay.rect->Size().y;
    here.rect->SetAnchoredPosition({0, height / 3}); // covers all but the lower third
    const Vec2 edge = CenterOf(pay) - Vec2{0, height / 2 - 10};
    Wait(5);
    Tap(edge);
    EXPECT_EQ(asked, 1);
    here.SetActive(false);
    Wait(5);
    here.SetActive(true);
    Wait(5);
    Tap(edge);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(paid, 1) << "it was seen before";
}

TEST_F(DeliberateClickTest, ATouchThatFetchesTheWindowPaysNothing) {
    CountClicks(there.Need<Button>()); // which costs nothing
    ShowUntilItIsKnown();
    // The window manager tells of the window shortly before the touch, or after it.
    for (const bool isToldBefore : {true, false}) {
        SCOPED_TRACE(isToldBefore);
        guard.isNeeded = isToldBefore; // a control that only leads on guards against this, too
        clicks = 0;
        paid = 0;
        for (const Object* touched : {&there, &pay}) {
            LeaveWindow();
            if (isToldBefore) World::Focus(true);
            Press(CenterOf(*touched));
            if (!isToldBefore) World::Focus(true);
            Release(CenterOf(*touched));
        }
        EXPECT_EQ(clicks, 1);
        EXPECT_EQ(paid, 0);
        TapAfter(0.3);
        EXPECT_EQ(paid, 1) << "the next one is meant";
    }
}

TEST_F(DeliberateClickTest, PaysSoonAfterTheWindowCameByAKey) {
    guard.isNeeded = false;
    ShowUntilItIsKnown();
    LeaveWindow();
    World::Focus(true);
    TapAfter(0.2);
    EXPECT_EQ(paid, 1);
}

TEST_F(DeliberateClickTest, WhatIsFreeMayAlsoFetchTheWindow) {
    guard.isNeeded = false;
    guard.ignoresFetching = false;
    ShowUntilItIsKnown();
    LeaveWindow();
    World::Focus(true);
    Tap(pay);
    EXPECT_EQ(paid, 1);
}

TEST_F(DeliberateClickTest, WhatLeadsOnAlwaysReacts) {
    CountClicks(here.Need<Button>());
    ShowUntilItIsKnown();
    Tap(pay);
    pay.SetActive(false);
    here.SetActive(true);
    Wait(0.4); // a second tap sooner would still mean the price
    Tap(here);
    Tap(here);
    EXPECT_EQ(clicks, 2);
}

}
