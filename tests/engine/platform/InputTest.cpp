#include "engine/platform/Input.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Input, GivesEachFingerOnePhaseAFrame) {
    Input::Press(3, {10, 10});
    Input::Move(3, {12, 10});
    Input::Move(3, {15, 10});
    Input::Release(3, {16, 10});
    std::vector<std::pair<TouchPhase, float>> seen;
    for (int frame = 0; frame < 5; frame++) {
        Input::NextFrame();
        if (const Touch* touch = Input::FindTouch(3)) seen.push_back({touch->phase, touch->delta.x});
    }
    std::vector<std::pair<TouchPhase, float>> expected{
        {TouchPhase::Began, 0}, {TouchPhase::Moved, 5}, {TouchPhase::Ended, 1}};
    EXPECT_EQ(seen, expected);
    Input::Release(3, {}); // of a finger that never pressed
    Input::NextFrame();
    EXPECT_TRUE(Input::Touches().empty());
}

TEST(Input, LetsGoOfAllFingersAtOnce) {
    Input::Press(1, {10, 10});
    Input::NextFrame();
    Input::Press(4, {20, 10}); // not taken in yet
    Input::CancelAll();
    for (int frame = 0; frame < 3; frame++) Input::NextFrame();
    EXPECT_TRUE(Input::Touches().empty());
}
