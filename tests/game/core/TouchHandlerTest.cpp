/*
 * Presses, moves and releases made-up fingers and compares the events that the touch handlers
 * raise with a short text. Listeners add a word for each event to one story; Frame moves the clock
 * and the input on, updates the handler, and hands the story over emptied. So each comparison
 * covers everything told in that frame, and its order. The mouse's tests build on the same fixture
 * and update their own handler after the finger's.
 */
#include "game/core/input/TouchHandler.h"

#include "engine/base/Clock.h"
#include "engine/base/Concat.h"
#include "engine/platform/Screen.h"
#include "game/core/input/MouseTouchHandler.h"

#include <gtest/gtest.h>

using namespace game;
using engine::TouchPhase;
namespace Input = engine::Input;

class TouchHandlerTest : public testing::Test {
protected:
    TouchHandlerTest() {
        engine::Screen::SetSize(200, 100);
        // Time is moved by Advance, so the length of a touch doesn't depend on how fast the test
        // runs.
        engine::Clock::SetStepped(true);
        handler.onTouchStart.Connect(&owner, [this](auto& touch) { Tell("start", touch); });
        handler.onTouchHold.Connect(&owner, [this](auto& touch) { Tell("hold", touch); });
        handler.onTouchEnd.Connect(&owner, [this](auto& touch) { Tell("end", touch); });
        handler.onTap.Connect(&owner, [this](auto& touch) { Tell("tap", touch); });
    }
    ~TouchHandlerTest() override {
        // The input is shared by all tests: a finger left down here would still be there for the
        // next one.
        for (int finger : {0, 1}) Input::Cancel(finger);
        for (int frame = 0; frame < 3; frame++) Input::NextFrame(); // until nobody hears of them any more
        engine::Clock::SetStepped(false);
    }
    void Tell(const char* what, DeviceTouchHandler& touch) {
        // Listeners of the finger's handler find InTouch set even at the end of a touch; it is
        // cleared after they were told.
        EXPECT_TRUE(touch.InTouch);
        story += std::string(what) + (touch.Moved ? "* " : " ");
    }
    static constexpr float kFrame = 0.1f; // seconds
    // Lets a frame pass, and gives the events that were raised in it: "hold* ", where "*" says that the
    // finger has moved.
    std::string Frame(float seconds = kFrame) {
        engine::Clock::Advance(seconds);
        // The clock and the input have to move on before the update, or the handler would see the
        // last frame again.
        Input::NextFrame();
        handler.Update();
        handler.Update(); // the second in a frame does nothing
        return std::exchange(story, {});
    }
    std::string story;
    // Declared before the handlers and so destroyed after them.
    engine::Entity owner; // of the listeners
    DeviceTouchHandler handler;
};

TEST_F(TouchHandlerTest, FollowsOneFinger) {
    Input::Press(1, {150, 50});
    EXPECT_EQ(Frame(), "start ");
    // The handler stays with the finger that came first, though this one has the lower number.
    // Neither its press nor its release changes the story.
    Input::Press(0, {20, 50});
    EXPECT_EQ(Frame(), "hold ");
    Input::Move(1, {140, 55});
    EXPECT_EQ(Frame(), "hold* ");
    EXPECT_EQ(handler.DeltaPosition().x, -10);
    Input::Release(0, {20, 50});
    // The finger rests now, but the star stays: here Moved holds until the touch ends.
    EXPECT_EQ(Frame(), "hold* ");
    Input::Release(1, {140, 55});
    EXPECT_EQ(Frame(), "end* ");
    EXPECT_FALSE(handler.InTouch);
    EXPECT_EQ(handler.Position().x, 0);
    EXPECT_EQ(Frame(), "");
}

TEST_F(TouchHandlerTest, KnowsATap) {
    // A tap has to be both short and near: 6 units in 0.2 s are one, while 0.3 s is too long and
    // 11 units are too far. No star is told, as a release at another place doesn't count as a
    // move.
    const struct {
        float distance, seconds;
        const char* told;
    } cases[] = {{6, 0.2f, "tap end "}, {6, 0.3f, "end "}, {11, 0.2f, "end "}};
    for (const auto& [distance, seconds, told] : cases) {
        Input::Press(0, {50, 50});
        EXPECT_EQ(Frame(), "start ");
        // The next Frame adds kFrame again, so the touch lasts just as long as the case says: 0.2
        // - 0.1 + 0.1 = 0.2 s.
        engine::Clock::Advance(seconds - kFrame);
        Input::Release(0, {50 + distance, 50});
        EXPECT_EQ(Frame(), told) << distance << " " << seconds;
    }
}

TEST_F(TouchHandlerTest, ACancelledTouchIsNoTap) {
    Input::Press(0, {50, 50});
    Frame();
    Input::Cancel(0);
    // It was short and stayed in its place, so only the cancelling keeps it from being a tap. The
    // end is told all the same.
    EXPECT_EQ(Frame(), "end ");
    EXPECT_EQ(handler.Phase(), TouchPhase::Canceled);
}

TEST_F(TouchHandlerTest, BeginsWithinItsPartOfTheScreen) {
    // The halves meet at x = 100, which belongs to the right one. The edge at x = 200 is still on
    // the screen but no longer in the right half.
    const struct {
        engine::Vec2 place; // on a screen of 200 by 100
        bool isLeft, isRight, isWithin;
    } cases[] = {{{0, 0}, true, false, true},      {{99.9f, 100}, true, false, true},
                 {{100, 50}, false, true, true},   {{200, 50}, false, false, true},
                 {{201, 50}, false, false, false}, {{50, 101}, false, false, false},
                 {{-1, 50}, false, false, false}};
    for (const auto& [place, isLeft, isRight, isWithin] : cases) {
        SCOPED_TRACE(engine::Concat(place.x, ", ", place.y));
        EXPECT_EQ(DeviceTouchHandler::ValidScreenPos(place, ScreenRect::LEFT_SCREEN), isLeft);
        EXPECT_EQ(DeviceTouchHandler::ValidScreenPos(place, ScreenRect::RIGHT_SCREEN), isRight);
        EXPECT_EQ(DeviceTouchHandler::ValidScreenPos(place, ScreenRect::WHOLE_SCREEN), isWithin);
    }
}

class MouseTouchHandlerTest : public TouchHandlerTest {
protected:
    MouseTouchHandlerTest() {
        const auto tell = [this](const char* what) {
            return [this, what](const MouseTouchHandler& touch) { story += what + SignOf(touch); };
        };
        mouse.onTouchStart.Connect(&owner, tell("start"));
        mouse.onTouchHold.Connect(&owner, tell("hold"));
        mouse.onTouchEnd.Connect(&owner, tell("end"));
        mouse.onTap.Connect(&owner, tell("tap"));
    }
    static std::string SignOf(const MouseTouchHandler& touch) { // "!": the button is down no more
        // Moved goes first, so a star leaves open whether the button is down.
        if (touch.Moved) return "* ";
        return touch.InTouch ? " " : "! ";
    }
    std::string MouseFrame() {
        // Its result is dropped, and with it the story of the finger's handler, so only the
        // mouse's events are left. The frames are short enough for a press over three of them,
        // 0.15 s, to be a tap.
        Frame(0.05f); // tells of the finger
        mouse.Update();
        return std::exchange(story, {});
    }
    MouseTouchHandler mouse;
};

TEST_F(MouseTouchHandlerTest, FollowsTheButton) {
    Input::Press(0, {50, 50});
    EXPECT_EQ(MouseFrame(), "start ");
    EXPECT_EQ(MouseFrame(), "hold ");
    Input::Move(0, {56, 50});
    EXPECT_EQ(MouseFrame(), "hold* ");
    EXPECT_EQ(mouse.DeltaPosition().x, 6);
    Input::Release(0, {56, 50});
    // A move of 6 units doesn't spoil the tap. There is no star, as the mouse's Moved tells of the
    // present frame only, unlike the finger's.
    EXPECT_EQ(MouseFrame(), "tap end ");
}

TEST_F(MouseTouchHandlerTest, LetsGoAtTheEdgeOfTheScreen) {
    Input::Press(0, {190, 50});
    EXPECT_EQ(MouseFrame(), "start ");
    Input::Move(0, {210, 50});
    // x = 210 lies beyond the width of 200. The touch ends without a tap, and InTouch is already
    // false when the listeners hear of it.
    EXPECT_EQ(MouseFrame(), "end! ");
    Input::Move(0, {190, 50});
    EXPECT_EQ(MouseFrame(), "") << "it has to be pressed anew";
    Input::Release(0, {190, 50});
    EXPECT_EQ(MouseFrame(), "");
}
