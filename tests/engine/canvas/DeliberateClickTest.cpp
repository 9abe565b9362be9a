#include "CanvasTest.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Text.h"

using namespace engine;

namespace {

// A priced button, and others that lead on. A finger taps on them at its own pace.
class DeliberateClickTest : public CanvasTest {
protected:
    DeliberateClickTest() {
        Clock::SetStepped(true);
        Object& page = Build(
            "<box anchor='fill'><ComesUnasked/><button name='pay' active='false' text='10'><DeliberateClick/>"
            "</button><button name='here'/><button name='there' position='0 600'/></box>");
        for (Object** part : {&pay, &here, &there})
            *part = page.Find(part == &pay ? "pay" : part == &here ? "here" : "there");
        pay->Need<Button>().clicked.Connect(&pay->Need<Button>(), [this] { paid++; });
        Wait(5);
    }
    ~DeliberateClickTest() override { Clock::SetStepped(false); }

    void Wait(double seconds) {
        for (const double end = Clock::RealTime() + seconds - 0.001; Clock::RealTime() < end;) Frame();
    }
    void Show() {
        here->SetActive(false);
        pay->SetActive(true);
    }
    void SetPrice(const char* price) { pay->GetInChildren<Text>()->SetText(price); }

    struct Heard {
        int taps;
        double after; // seconds
        bool isPaid;  // else it asked
    };
    // The first tap comes a pause after the last one.
    Heard TapUntilHeard(float perSecond) {
        const double begin = Clock::RealTime();
        const int paidBefore = paid, askedBefore = asked;
        int taps = 0;
        while (paid == paidBefore && asked == askedBefore && taps < 100) {
            Wait(1 / perSecond - 0.04);
            Tap(CenterOf(*pay));
            taps++;
        }
        return {taps, Clock::RealTime() - begin, paid > paidBefore};
    }

    Object *pay, *here, *there;
    int paid = 0, asked = 0;
};

TEST_F(DeliberateClickTest, HearsTheImpatientAndSurprisesNobody) {
    enum How { Asked, AskedElsewhere, ByItself, ChangesItsPrice, LongThere, Rested };
    const struct {
        How how;
        const char* name;
        float perSecond;
        bool pays; // without a question
        int mostTaps;
        double soonest, latest; // seconds
    } cases[] = {
        {LongThere, "long there", 2, true, 1, 0, 0.6},
        {LongThere, "long there", 8, true, 1, 0, 0.2},
        {AskedElsewhere, "asked for elsewhere", 2, true, 1, 0.3, 0.6},
        {AskedElsewhere, "asked for elsewhere", 4, true, 2, 0.3, 0.6},
        {AskedElsewhere, "asked for elsewhere", 8, true, 3, 0.3, 0.5},
        {Asked, "asked for by the same finger", 1, true, 1, 0.9, 1.1},
        {Asked, "asked for by the same finger", 2, false, 2, 0.9, 1.1},
        {Asked, "asked for by the same finger", 4, false, 3, 0.7, 0.9},
        {Asked, "asked for by the same finger", 8, false, 5, 0.5, 0.9},
        {ByItself, "by itself, and read", 0.2f, true, 1, 4.9, 5.1},
        {ByItself, "by itself", 0.5f, false, 1, 1.9, 2.1},
        {ByItself, "by itself", 2, false, 2, 0.9, 1.1},
        {ByItself, "by itself", 8, false, 5, 0.5, 0.9},
        {ChangesItsPrice, "another price", 0.4f, true, 1, 2.4, 2.6},
        {ChangesItsPrice, "another price", 1, false, 1, 0.9, 1.1},
        {ChangesItsPrice, "another price", 8, false, 5, 0.5, 0.9},
        {Rested, "after a rest", 1, true, 1, 0.9, 1.1},
        {Rested, "after a rest", 4, false, 3, 0.4, 0.9},
    };
    pay->Need<DeliberateClick>().doubt = [this] { asked++; };
    for (const auto& each : cases) {
        SCOPED_TRACE(Concat(each.name, ", ", each.perSecond, " taps a second"));
        SetPrice("10");
        pay->GetInParents<ComesUnasked>()->SetEnabled(each.how == ByItself);
        pay->SetActive(each.how == ChangesItsPrice || each.how == LongThere || each.how == Rested);
        here->SetActive(!pay->IsActive());
        Wait(5);
        if (each.how == AskedElsewhere) Tap(CenterOf(*there));
        if (each.how == Asked) Tap(CenterOf(*here));
        if (each.how == LongThere) Tap(CenterOf(*there));
        if (each.how == ChangesItsPrice) {
            TapUntilHeard(each.perSecond);
            SetPrice("500");
        }
        if (each.how == Rested) { // as while a wheel turns
            pay->Need<Button>().SetInteractable(false);
            for (int tap = 0; tap < 8; tap++) {
                Wait(0.2);
                Tap(CenterOf(*pay));
            }
            pay->Need<Button>().SetInteractable(true);
        }
        Show();
        const Heard heard = TapUntilHeard(each.perSecond);
        EXPECT_EQ(heard.isPaid, each.pays);
        EXPECT_LE(heard.taps, each.mostTaps);
        EXPECT_GE(heard.after, each.soonest);
        EXPECT_LE(heard.after, each.latest);
    }
}

// Nobody has read by then what a slow frame hides until its end.
TEST_F(DeliberateClickTest, ATapIsFromWhenTheFingerCameDown) {
    pay->GetInParents<ComesUnasked>()->SetEnabled(false);
    for (const double after : {0.1, 0.9}) {
        Show();
        Wait(0.15);
        const double now = Clock::RealTime();
        Input::Press(0, CenterOf(*pay), now + after);
        Input::Release(0, CenterOf(*pay), now + after);
        Clock::Advance(1);
        Wait(0.1);
        EXPECT_EQ(paid, after > 0.5);
        pay->SetActive(false);
        Wait(5);
    }
}

TEST_F(DeliberateClickTest, ADoubleClickPaysOnce) {
    Show();
    Wait(5);
    Tap(CenterOf(*pay));
    Wait(0.1);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 1);
    Wait(0.5);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 2);
}

TEST_F(DeliberateClickTest, AsksWhereThePriceCantBeSeen) {
    pay->Need<DeliberateClick>().doubt = [this] { asked++; };
    pay->SetActive(true);
    here->rect->SetAnchoredPosition({0, pay->rect->Size().y / 3}); // covers all but the lower third
    const Vec2 edge = CenterOf(*pay) - Vec2{0, pay->rect->Size().y / 2 - 10};
    Wait(5);
    Tap(edge);
    EXPECT_EQ(asked, 1);
    here->SetActive(false);
    Wait(5);
    here->SetActive(true);
    Wait(5);
    Tap(edge);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(paid, 1) << "it was seen before";
}

TEST_F(DeliberateClickTest, TwoFingersPayOnce) {
    Show();
    Wait(5);
    for (int finger : {0, 1}) {
        Input::Press(finger, CenterOf(*pay));
        Wait(0.1);
    }
    for (int finger : {0, 1}) {
        Input::Release(finger, CenterOf(*pay));
        Wait(0.6);
    }
    EXPECT_EQ(paid, 1);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 2);
}

// The window manager tells of the window shortly before the touch, or after it.
TEST_F(DeliberateClickTest, WhatFetchesTheWindowDoesOnlyThat) {
    int wentOn = 0;
    there->Need<Button>().clicked.Connect(&there->Need<Button>(), [&] { wentOn++; });
    Show();
    Wait(5);
    for (const bool isTold : {true, false}) {
        pay->Need<DeliberateClick>().isNeeded = isTold; // it may also only lead on
        for (const Object* touched : {there, pay}) {
            World::Focus(false);
            Wait(3);
            if (isTold) World::Focus(true);
            Input::Press(0, CenterOf(*touched));
            Frame();
            if (!isTold) World::Focus(true);
            Input::Release(0, CenterOf(*touched));
            Frame();
        }
        EXPECT_EQ(paid, isTold ? 0 : 1);
        EXPECT_EQ(wentOn, isTold ? 1 : 2);
        Wait(0.3);
        Tap(CenterOf(*pay));
        EXPECT_EQ(paid, isTold ? 1 : 2) << "the next one is meant";
    }
    World::Focus(false);
    Wait(3);
    World::Focus(true);
    Wait(0.2);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 3) << "it came by a key";
    pay->Need<DeliberateClick>().ignoresFetching = false;
    World::Focus(false);
    Wait(3);
    World::Focus(true);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 4) << "it is free now";
}

TEST_F(DeliberateClickTest, WhoStaysWhereHeHasPaidIsAsked) {
    pay->Need<DeliberateClick>().doubt = [this] { asked++; };
    Show();
    Wait(5);
    Tap(CenterOf(*pay));
    for (double pause : {0.5, 1.0, 0.7, 1.0, 0.5}) {
        Wait(pause);
        Tap(CenterOf(*pay));
    }
    EXPECT_EQ(paid, 1);
    EXPECT_EQ(asked, 5);
    for (bool hasLooked : {true, false}) {
        hasLooked ? Wait(2.1) : Tap(CenterOf(*there));
        Tap(CenterOf(*pay));
        Wait(0.5);
    }
    EXPECT_EQ(paid, 3);
}

TEST_F(DeliberateClickTest, WhatUndoesTapsHearsNoneOfThem) {
    pay->Need<DeliberateClick>().waitsForPause = true;
    Tap(CenterOf(*here));
    Show();
    for (int tap = 0; tap < 20; tap++) {
        Wait(0.3);
        Tap(CenterOf(*pay));
    }
    EXPECT_EQ(paid, 0);
    Wait(1);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 1);
}

TEST_F(DeliberateClickTest, ShowsThatATapWasFelt) {
    Show();
    Input::Hover(CenterOf(*pay)); // a mouse, which rests there
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 0);
    Frame(0.1f);
    EXPECT_GT(pay->Need<Button>().Look().scale, 1);
}

TEST_F(DeliberateClickTest, ARunningNumberDoesntKeepItNew) {
    Show();
    for (int left = 60; left > 50; left--) {
        SetPrice(std::to_string(left).c_str());
        Wait(1);
    }
    SetPrice("50");
    Wait(0.1);
    Tap(CenterOf(*pay));
    EXPECT_EQ(paid, 1);
}

TEST_F(DeliberateClickTest, WhatLeadsOnAlwaysReacts) {
    int wentOn = 0;
    here->Need<Button>().clicked.Connect(&here->Need<Button>(), [&] { wentOn++; });
    here->SetActive(false);
    Show();
    Wait(5);
    Tap(CenterOf(*pay));
    pay->SetActive(false);
    here->SetActive(true);
    Wait(0.4); // a second tap sooner would still mean the price
    Tap(CenterOf(*here));
    Tap(CenterOf(*here));
    EXPECT_EQ(wentOn, 2);
}

}
