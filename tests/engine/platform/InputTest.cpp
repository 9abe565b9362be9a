/*
 * Tells Input of touches and keys, then calls NextFrame and looks at what each frame is given.
 * Input keeps its state for the whole program, so the fixture lets go of all fingers after each
 * test.
 */
#include "engine/platform/Input.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class InputTest : public testing::Test {
protected:
    ~InputTest() override {
        Input::CancelAll();
        // A finger that no frame has seen yet still has to begin and end before it is gone, hence
        // several frames.
        for (int frame = 0; frame < 3; frame++) Input::NextFrame(); // so that other tests find no touch
    }
};

TEST_F(InputTest, GivesEachFingerOnePhaseAFrame) {
    Input::Press(3, {10, 10});
    Input::Move(3, {12, 10});
    Input::Move(3, {15, 10});
    Input::Release(3, {16, 10});
    std::vector<std::pair<TouchPhase, float>> seen; // with how far it has moved
    for (int frame = 0; frame < 5; frame++) {
        Input::NextFrame();
        if (const Touch* touch = Input::FindTouch(3)) seen.emplace_back(touch->phase, touch->delta.x);
    }
    // Both moves fall into one frame, 15 - 10 = 5, and the release brings the last 1. The two
    // frames left over find no touch.
    EXPECT_THAT(seen, ElementsAre(std::pair(TouchPhase::Began, 0.f), std::pair(TouchPhase::Moved, 5.f),
                                  std::pair(TouchPhase::Ended, 1.f)));
}

TEST_F(InputTest, KnowsNothingOfAFingerThatNeverPressed) {
    Input::Release(3, {});
    Input::NextFrame();
    EXPECT_TRUE(Input::Touches().empty());
}

TEST_F(InputTest, KeepsAFingerBehindTheKeysBeforeIt) {
    Input::Type("a");
    Input::PressKey({Key::Backspace});
    Input::Press(3, {});
    Input::Type("b");
    std::string story;
    for (int frame = 0; frame < 3; frame++) {
        Input::NextFrame();
        // Touches are written before keys, so a press that shared a frame with the earlier keys
        // would come out ahead of them.
        for (const Touch& touch : Input::Touches())
            if (touch.phase == TouchPhase::Began) story += "press ";
        for (const KeyPress& key : Input::Keys()) story += key.key == Key::Text ? key.text + " " : "key ";
    }
    EXPECT_EQ(story, "a key press b ");
}

TEST_F(InputTest, LetsGoOfAllFingersWhereTheyAre) {
    const Vec2 first{10, 10}, second{20, 10};
    Input::Press(1, first);
    Input::NextFrame();
    Input::Press(4, second); // the next frame would see it
    Input::CancelAll();
    for (int frame = 0; frame < 3; frame++) {
        Input::NextFrame();
        for (const Touch& touch : Input::Touches())
            EXPECT_EQ(touch.position, touch.finger == 1 ? first : second) << "it pulls something along";
    }
    EXPECT_TRUE(Input::Touches().empty());
}

}
