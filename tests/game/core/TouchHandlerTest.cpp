#include "game/core/input/TouchHandler.h"

#include "engine/base/Clock.h"
#include "engine/platform/Screen.h"
#include "game/core/input/MouseTouchHandler.h"

#include <gtest/gtest.h>

using namespace game;
using engine::TouchPhase;
namespace Input = engine::Input;

namespace {

class TouchHandlerTest : public testing::Test {
protected:
    TouchHandlerTest() {
        engine::Screen::SetSize(200, 100);
        engine::Clock::SetStepped(true);
        handler.onTouchStart.Connect(&owner, [this](auto& touch) { Tell("start", touch); });
        handler.onTouchHold.Connect(&owner, [this](auto& touch) { Tell("hold", touch); });
        handler.onTouchEnd.Connect(&owner, [this](auto& touch) { Tell("end", touch); });
        handler.onTap.Connect(&owner, [this](auto& touch) { Tell("tap", touch); });
    }
    ~TouchHandlerTest() override {
        for (int finger : {0, 1}) Input::Cancel(finger);
        for (int i = 0; i < 3; i++) Input::NextFrame();
        engine::Clock::SetStepped(false);
    }
    void Tell(const char* what, DeviceTouchHandler& touch) {
        EXPECT_TRUE(touch.InTouch);
        story += std::string(what) + (touch.Moved ? "* " : " ");
    }
    static constexpr float kFrame = 0.1f;
    std::string Frame(float seconds = kFrame) {
        engine::Clock::Advance(seconds);
        Input::NextFrame();
        handler.Update();
        handler.Update(); // the second in a frame does nothing
        return std::exchange(story, {});
    }
    std::string story;
    engine::Entity owner;
    DeviceTouchHandler handler;
};

TEST_F(TouchHandlerTest, FollowsOneFinger) {
    Input::Press(1, {150, 50});
    EXPECT_EQ(Frame(), "start ");
    Input::Press(0, {20, 50});
    EXPECT_EQ(Frame(), "hold ");
    Input::Move(1, {140, 55});
    EXPECT_EQ(Frame(), "hold* ");
    EXPECT_EQ(handler.DeltaPosition().x, -10);
    Input::Release(0, {20, 50});
    EXPECT_EQ(Frame(), "hold* ");
    Input::Release(1, {140, 55});
    EXPECT_EQ(Frame(), "end* ");
    EXPECT_FALSE(handler.InTouch);
    EXPECT_EQ(handler.Position().x, 0);
    EXPECT_EQ(Frame(), "");
}

TEST_F(TouchHandlerTest, KnowsATap) {
    const std::tuple<float, float, const char*> cases[] = {
        {6, 0.2f, "tap end "}, {6, 0.3f, "end "}, {11, 0.2f, "end "}};
    for (auto [distance, seconds, told] : cases) {
        Input::Press(0, {50, 50});
        EXPECT_EQ(Frame(), "start ");
        engine::Clock::Advance(seconds - kFrame);
        Input::Release(0, {50 + distance, 50});
        EXPECT_EQ(Frame(), told) << distance << " " << seconds;
    }
    Input::Press(0, {50, 50});
    Frame();
    Input::Cancel(0);
    EXPECT_EQ(Frame(), "end ");
    EXPECT_EQ(handler.Phase(), TouchPhase::Canceled);
}

TEST_F(TouchHandlerTest, BeginsWithinItsPartOfTheScreen) {
    const std::tuple<float, float, int> cases[] = {{0, 0, 5},    {99.9f, 100, 5}, {100, 50, 6}, {200, 50, 4},
                                                   {201, 50, 0}, {50, 101, 0},    {-1, 50, 0}};
    for (auto [x, y, areas] : cases)
        for (int area = 0; area < 3; area++)
            EXPECT_EQ(DeviceTouchHandler::ValidScreenPos({x, y}, ScreenRect(area)), bool(areas >> area & 1))
                << x << " " << area;
}

TEST_F(TouchHandlerTest, AMouseLetsGoAtTheEdgeOfTheScreen) {
    MouseTouchHandler mouse;
    const auto tell = [this](const char* what) {
        return [this, what](const MouseTouchHandler& touch) {
            story += std::string(what) + (touch.Moved ? "* " : touch.InTouch ? " " : "! ");
        };
    };
    mouse.onTouchStart.Connect(&owner, tell("start"));
    mouse.onTouchHold.Connect(&owner, tell("hold"));
    mouse.onTouchEnd.Connect(&owner, tell("end"));
    mouse.onTap.Connect(&owner, tell("tap"));
    const auto frame = [&] {
        Frame(0.05f);
        story.clear(); // of the finger
        mouse.Update();
        return std::exchange(story, {});
    };
    Input::Press(0, {50, 50});
    EXPECT_EQ(frame(), "start ");
    EXPECT_EQ(frame(), "hold ");
    Input::Move(0, {56, 50});
    EXPECT_EQ(frame(), "hold* ");
    EXPECT_EQ(mouse.DeltaPosition().x, 6);
    Input::Release(0, {56, 50});
    EXPECT_EQ(frame(), "tap end ");

    Input::Press(0, {190, 50});
    EXPECT_EQ(frame(), "start ");
    Input::Move(0, {210, 50});
    EXPECT_EQ(frame(), "end! ");
    Input::Move(0, {190, 50});
    EXPECT_EQ(frame(), "") << "it has to be pressed anew";
    Input::Release(0, {190, 50});
    EXPECT_EQ(frame(), "");
}

}
