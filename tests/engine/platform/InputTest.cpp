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

TEST(Input, KeepsAFingerBehindTheKeysBeforeIt) {
    Input::Type("a");
    Input::PressKey({Key::Backspace});
    Input::Press(3, {});
    Input::Type("b");
    std::string story;
    for (int frame = 0; frame < 3; frame++) {
        Input::NextFrame();
        for (const Touch& touch : Input::Touches()) story += touch.phase == TouchPhase::Began ? "press " : "";
        for (const KeyPress& key : Input::Keys()) story += key.key == Key::Text ? key.text + " " : "key ";
    }
    EXPECT_EQ(story, "a key press b ");
    Input::Cancel(3);
    Input::NextFrame();
    Input::NextFrame();
}

TEST(Input, LetsGoOfAllFingersAtOnce) {
    Input::Press(1, {10, 10});
    Input::NextFrame();
    Input::Press(4, {20, 10}); // not taken in yet
    Input::CancelAll();
    for (int frame = 0; frame < 3; frame++) {
        Input::NextFrame();
        for (const Touch& touch : Input::Touches())
            EXPECT_EQ(touch.position.x, touch.finger == 1 ? 10 : 20) << "it pulls something along";
    }
    EXPECT_TRUE(Input::Touches().empty());
}
