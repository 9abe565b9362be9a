#include "game/ui/cells/NumberChange.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(NumberChange, CountsInWholeSteps) {
    Object& object = Object::Create("number", &Canvas::Main().Owner());
    auto& text = object.Add<engine::Text>();
    auto& number = object.Add<game::NumberChange>();
    int ends = 0;
    const auto end = [&] { ends++; };
    const auto run = [](int frames) {
        while (frames--) World::RunFrame(0.1f, false);
    };

    text.SetText("5");
    number.Change(5, 5, 1, "", end);
    EXPECT_EQ(ends, 1) << "at once";
    EXPECT_EQ(text.Shown(), "5");

    number.Change(0, 10, 1.5, " m", end);
    run(4);
    EXPECT_EQ(text.Shown(), "2 m");
    run(1);
    EXPECT_EQ(text.Shown(), "3 m") << "what was left of the last frame counts";
    run(11);
    EXPECT_EQ(text.Shown(), "10 m");
    EXPECT_EQ(ends, 2);

    text.SetText("-10");
    number.Change(-20, 1.1, "", end);
    run(6);
    EXPECT_EQ(text.Shown(), "-15");
    run(6);
    EXPECT_EQ(text.Shown(), "-20");

    number.Change(0, 1000, 0, "", end);
    EXPECT_EQ(text.Shown(), "1,000") << "no time: there at once";
    text.SetText("soon");
    number.Change(7, 2, "!", end);
    EXPECT_EQ(text.Shown(), "7!") << "from something else: there at once";
    EXPECT_EQ(ends, 5);
    World::Quit();
}
