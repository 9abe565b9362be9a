/*
 * Runs a label's count frame by frame and checks that it shows whole numbers on the way and
 * exactly the target at its end.
 */
#include "game/core/util/TextLabel.h"

#include "engine/canvas/RectTransform.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace game;

TEST(TextLabel, CountsInWholeNumbersToTheEnd) {
    constexpr int kNoFloat = 16'777'217; // the first whole number that a float can't hold
    engine::Object& object = engine::Object::Create("score");
    engine::RectTransform::Of(object);
    auto& text = object.Add<engine::Text>();
    text.SetText("100");
    DoNumber(text, kNoFloat, 1);
    // Eight frames of 0.15 s make 1.2 s, enough for the count of 1 s.
    for (int i = 0; i < 8; i++) {
        engine::World::RunFrame(0.15f, false);
        EXPECT_EQ(text.Shown().find('.'), std::string::npos);
    }
    EXPECT_EQ(text.Shown(), std::to_string(kNoFloat));
    // A text that is no number can't give a start, but the count still has to reach its target.
    text.SetText("new");
    DoNumber(text, -3, 0.1f);
    engine::World::RunFrame(0.2f, false);
    EXPECT_EQ(text.Shown(), "-3");
    engine::World::Quit();
}
