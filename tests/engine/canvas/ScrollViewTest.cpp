/*
 * Plays touches and wheel turns on lists and rows, and checks how far they scroll and when a touch
 * still clicks a button inside. The canvas is built from markup, and touches start at places taken
 * from the laid-out objects. The fixture connects counters to the list and its buttons; these run
 * on through a test, so loops over cases set `clicks` back themselves. Sizes in the markup are
 * chosen so that the hidden length, content less view, turns a position into units.
 */
#include "engine/canvas/ScrollView.h"

#include "engine/canvas/Button.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {

// The y of a position falls from 1 at the top to 0 at the end, so a negative one lies past the
// end: -0.02 is 8 units in the short list, which hides 400, and 160 in the long one, which hides
// 8000.
constexpr Vec2 kTop{0, 1}, kPastItsEnd{0, -0.02f}; // positions of a list

class ScrollViewTest : public CanvasTest {
protected:
    // `drags` counts when it is dragged, and `clicks` those on its buttons.
    ScrollView& BuildList(const std::string& text) {
        ScrollView& list = Build(text).Need<ScrollView>();
        for (Button* button : list.Owner().AllInChildren<Button>()) CountClicks(*button);
        // Counts beginnings, not moves, so a drag in ten steps adds one.
        list.dragBegan.Connect(&list, [this] { drags++; });
        return list;
    }
    // Of 90 buttons, ten of which are seen at once.
    ScrollView& BuildLongList() {
        // At either end of the list the middle of the view falls on the border of two rows, which
        // is why the tests touch 20 units above it.
        std::string rows;
        for (int row = 0; row < 90; row++) rows += "<button size='400 100'/>";
        return BuildList("<scroll size='400 1000' spacing='0'>" + rows + "</scroll>");
    }
    // Takes a frame for 0.02 seconds and rounds up to whole frames. Zero or less runs none.
    void Wait(float seconds) {
        for (; seconds > 0; seconds -= 0.02f) Frame();
    }
    // Slowly, and held still at the end, so that the list doesn't glide on.
    void Drag(Vec2 from, Vec2 way) {
        Press(from);
        for (int i = 1; i <= 10; i++) Move(from + way * (float(i) / 10));
        Frames(10);
        Release(from + way);
    }
    // Lets go right after the last move, without the still frames of Drag, so that the list glides
    // on.
    void Flick(Vec2 from) {
        Press(from);
        for (float way = 0; way <= 100; way += 20) Move(from + Vec2{0, way});
        Release(from + Vec2{0, 100});
    }

    int drags = 0;
};

// The content is 700 high in a view of 300, which leaves 400 units to scroll.
constexpr const char* kShortList = "<scroll size='400 300' spacing='0'><button name='a' size='400 200'/>"
                                   "<box size='400 500'/></scroll>";

TEST_F(ScrollViewTest, FollowsTheFingerAndClicksNothing) {
    ScrollView& list = BuildList(kShortList);
    EXPECT_FLOAT_EQ(list.Position().y, 1);
    const Vec2 place = CenterOf(PartOf(list.Owner(), "a"));
    Drag(place, {0, 200});
    // The first 20 of the 200 units only make it a drag. The other 180 are 0.45 of the 400 hidden
    // ones, and 1 - 0.45 is 0.55.
    EXPECT_NEAR(list.Position().y, 0.55, 0.01) << "it follows from where the way became a drag";
    EXPECT_EQ(drags, 1);
    // The button filled the upper 200 units, with `place` in its middle. Moved up by 180 it ends
    // 20 units below the upper edge, so this touch meets the box.
    Drag(place, {15, 0}); // a tap that trembles
    EXPECT_EQ(clicks, 0) << "the button has moved away";
}

TEST_F(ScrollViewTest, MovesOnlyUpAndDown) {
    ScrollView& list = BuildList(kShortList);
    const Vec2 place = CenterOf(PartOf(list.Owner(), "a"));
    Drag(place, {200, 0});
    EXPECT_EQ(drags, 0);
    EXPECT_EQ(clicks, 0);
    // The stroke across must not keep the button from taking the next tap.
    Tap(place);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollViewTest, StrokesMoveListsAndClickNothing) {
    ScrollView& list = BuildList("<scroll size='900 300' spacing='0'><button size='900 300'/>"
                                 "<box size='900 500'/></scroll>");
    // 30 units upwards already scroll, while 30 across, or downwards at the top where there is
    // nothing to scroll to, still pass for a tap. A stroke that went 45 across is no tap any more,
    // even if it ends near its start.
    const struct {
        const char* name;
        // Offsets from where the finger went down, not from one another.
        std::vector<Vec2> way;
        bool scrolls, clicks;
    } cases[] = {
        {"a tap", {{0, 0}}, false, true},
        {"a tap that trembles", {{9, -8}, {-7, 9}, {10, 8}}, false, true},
        {"upwards", {{2, 30}, {-3, 90}}, true, false},
        {"upwards, begun aslant", {{25, 5}, {35, 30}, {30, 90}}, true, false},
        {"a little upwards", {{2, 30}}, true, false},
        {"downwards at its top", {{2, -30}, {-3, -90}}, false, false},
        {"a tap that slips down there", {{2, -30}}, false, true},
        {"across", {{30, 4}, {90, -5}}, false, false},
        {"across, and back", {{45, 4}, {2, 1}}, false, false},
        {"a tap that slips", {{30, 4}}, false, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        list.SetPosition(kTop);
        clicks = 0;
        const Vec2 from = CenterOf(list.Owner());
        Press(from);
        for (const Vec2 way : each.way) Move(from + way);
        // Judged while the finger is still down, before any glide can add to it.
        EXPECT_EQ(list.Position().y < 1, each.scrolls);
        Release(from + each.way.back());
        EXPECT_EQ(clicks, each.clicks ? 1 : 0);
        // Time for a list that glides to settle before the next case puts it back at the top.
        Frames(60);
    }
}

TEST_F(ScrollViewTest, HandsMaySlipInAListWithoutMoreToSee) {
    ScrollView& list = BuildList("<scroll size='900 600'><button name='a' size='900 300'/></scroll>");
    // The first pair names its type, so that the others can be bare braces.
    for (const auto& [way, isClicked] :
         {std::pair(30.f, true), {-30.f, true}, {60.f, false}, {-60.f, false}}) {
        clicks = 0;
        // The button reaches 150 units either way from its middle, so even 60 stay inside it: the
        // length of the slip decides, not leaving the button.
        const Vec2 from = CenterOf(PartOf(list.Owner(), "a")), to = from + Vec2{0, way};
        Press(from);
        Move(to);
        Release(to);
        Frames(59);
        EXPECT_EQ(clicks, isClicked ? 1 : 0) << way;
    }
}

TEST_F(ScrollViewTest, ATouchStopsAListThatGlides) {
    ScrollView& list = BuildLongList();
    const Vec2 place = CenterOf(list.Owner()) + Vec2{0, 20};
    // The tap that stops a gliding list clicks nothing, and neither does another 0.15 seconds
    // later, but one after 0.5 seconds does. After 1.5 seconds of gliding the first tap clicks
    // already, and on a list at rest all three do.
    const struct {
        const char* name;
        float glides;             // seconds, until the first tap
        std::vector<float> later; // more taps, in seconds after the one before
        int clicks;
    } cases[] = {
        {"it passes by", 0.3f, {}, 0},
        {"twice, to be sure", 0.3f, {0.15f}, 0},
        {"what stands there now", 0.3f, {0.5f}, 1},
        {"it hardly moves any more", 1.5f, {}, 1},
        {"it rests", 4, {0.1f, 0.2f}, 3},
    };
    constexpr float kTap = 0.04f; // the seconds that one takes
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        list.SetPosition(kTop);
        clicks = 0;
        Flick(place);
        Wait(each.glides);
        Tap(place);
        const float stopped = list.Position().y;
        for (const float pause : each.later) {
            // Pauses count from tap to tap, so the tap's own time comes off: of 0.15 seconds, 0.11
            // are waited.
            Wait(pause - kTap);
            Tap(place);
        }
        Wait(1);
        EXPECT_EQ(clicks, each.clicks);
        // Compared exactly, since after the first tap the list must neither creep on nor be moved
        // by later taps.
        EXPECT_EQ(list.Position().y, stopped);
    }
}

TEST_F(ScrollViewTest, GoesBackWhenItWasPulledPastItsEnd) {
    ScrollView& list = BuildList(kShortList);
    list.SetPosition(kPastItsEnd);
    // Setting a position doesn't clamp it. Only the frames that follow bring the list back.
    EXPECT_NEAR(list.Position().y, kPastItsEnd.y, 1e-5);
    Frames(100);
    EXPECT_NEAR(list.Position().y, 0, 1e-4);
}

TEST_F(ScrollViewTest, ATouchWhileItGoesBackClicksNothing) {
    ScrollView& list = BuildLongList();
    const Vec2 place = CenterOf(list.Owner()) + Vec2{0, 20};
    list.SetPosition(kPastItsEnd);
    // A few frames only, so that the tap meets the list still on its way back.
    Wait(0.06f);
    Tap(place);
    EXPECT_EQ(clicks, 0);
    Wait(1);
    Tap(place);
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollViewTest, WhatItsMaskHidesTakesNoTouches) {
    const ScrollView& list =
        BuildList("<scroll size='400 300' spacing='0'><button size='400 900'/></scroll>");
    const Vec2 center = CenterOf(list.Owner());
    EXPECT_TRUE(CanvasInput::IsOverInterface(center));
    // The button reaches 750 units below the middle, but the view ends at 150, so only the mask
    // keeps this point free.
    EXPECT_FALSE(CanvasInput::IsOverInterface(center - Vec2{0, 400}));
}

TEST_F(ScrollViewTest, FollowsTheLastFingerOnly) {
    constexpr float kLength = 5000, kSeen = 800;
    ScrollView& list = BuildList("<scroll size='400 800' spacing='0'><box size='400 5000'/></scroll>");
    // The way in units: a y of 1 - 100/4200 gives 100.
    const auto scrolled = [&] { return (1 - list.Position().y) * (kLength - kSeen); };
    const auto moveUp = [&](int finger, Vec2 from, float units) {
        // Begins with a move to `from` itself, so a finger that is already there goes on without a
        // jump.
        for (float way = 0; way <= units; way += 20) Move(from + Vec2{0, way}, finger);
    };
    const Vec2 first = CenterOf(list.Owner()) - Vec2{0, 300}, second = first + Vec2{0, 250};
    Press(first, 0);
    moveUp(0, first, 120);
    EXPECT_NEAR(scrolled(), 100, 1) << "all but the first 20 units";
    Frames(10);
    Press(second, 1);
    // This finger too spends 20 of its 120 units on becoming a drag, so 100 are added.
    moveUp(1, second, 120);
    EXPECT_NEAR(scrolled(), 200, 1) << "it jumps";
    Release(first, 0);
    // It is a drag already, so now all 100 units count.
    moveUp(1, second + Vec2{0, 120}, 100);
    EXPECT_NEAR(scrolled(), 300, 1) << "the other finger has gone";
    Input::Cancel(1);
}

TEST_F(ScrollViewTest, FollowsTheWheel) {
    ScrollView& list = BuildList(kShortList);
    // The pointer has to be over the list before the wheel turns.
    Input::Hover(CenterOf(list.Owner()));
    Input::Scroll(-1);
    Frame();
    EXPECT_LT(list.Position().y, 1) << "down";
    Input::Scroll(1);
    Frame();
    EXPECT_FLOAT_EQ(list.Position().y, 1) << "and back";
}

TEST_F(ScrollViewTest, WheelsTurnRowsWhereNothingGoesUpAndDown) {
    const std::string row = "<scroll-row name='row' size='400 200'><box size='900 100'/></scroll-row>";
    const struct {
        const char* around;
        std::string text;
        bool movesRow; // else what lies around it
    } cases[] = {{"a box", "<box size='400 300'>" + row + "</box>", true},
                 {"a list", "<scroll size='400 300'>" + row + "<box size='400 900'/></scroll>", false}};
    for (const auto& each : cases) {
        Object& outer = Build(each.text);
        Object& inner = PartOf(outer, "row");
        const ScrollView& moving = (each.movesRow ? inner : outer).Need<ScrollView>();
        // Compared as a whole, because the row moves along x and the list along y.
        const Vec2 before = moving.Position();
        Input::Hover(CenterOf(inner));
        Input::Scroll(-1);
        Frame();
        EXPECT_NE(moving.Position(), before) << "in " << each.around;
        // Takes this case off the canvas, so that it can't get in the way of the next.
        outer.SetActive(false);
    }
}

TEST_F(ScrollViewTest, RowsThatFitLeaveTheDragToWhatTheyLieIn) {
    // Cards of 300 fit into the inner row of 380, cards of 900 don't. The outer row is 400 wide
    // and holds at least 680, so it could move in both cases.
    for (const auto& [cards, moving] : {std::pair("300", "outer"), {"900", "inner"}}) {
        SCOPED_TRACE(cards);
        Object& outer =
            Build("<scroll-row size='400 200'><scroll-row name='inner' size='380 200'><box size='" +
                  std::string(cards) + " 100'/></scroll-row><box size='300 100'/></scroll-row>");
        // Collects each drag that begins, so the comparison also fails if both rows begin one, or
        // one row does so twice.
        std::string moved;
        auto &outerRow = outer.Need<ScrollView>(), &innerRow = PartOf(outer, "inner").Need<ScrollView>();
        outerRow.dragBegan.Connect(&outerRow, [&] { moved += "outer"; });
        innerRow.dragBegan.Connect(&innerRow, [&] { moved += "inner"; });
        Frame();
        const Vec2 begin = CenterOf(outer);
        Press(begin);
        for (const float way : {0.f, 40.f, 80.f}) Move(begin - Vec2{way, 0});
        Release(begin);
        EXPECT_EQ(moved, moving);
        outer.SetActive(false);
    }
}

}
