/*
 * Steps the world by tenths of a second and reads the text while a number counts up or down.
 * Without a start value the count goes on from the number in the text, and each finished count
 * must call `end` once.
 */
#include "game/ui/cells/NumberChange.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

using namespace engine;

class NumberChangeTest : public testing::Test {
protected:
    ~NumberChangeTest() override { World::Quit(); }
    static void RunTenths(int count) { // of a second
        while (count--) World::RunFrame(0.1f, false);
    }

    // Made before the text and the number, which are added to it; members are set up in this
    // order.
    Object& object = Object::Create("number", &Canvas::Main().Owner());
    engine::Text& text = object.Add<engine::Text>();
    game::NumberChange& number = object.Add<game::NumberChange>();
    int ends = 0; // so far
    const std::function<void()> end = [this] { ends++; };
};

TEST_F(NumberChangeTest, CountsInWholeSteps) {
    // Ten steps in 1.5 seconds take 0.15 each. After 0.4 two are done and 0.1 is left over, which
    // makes the third full at 0.5.
    number.Change(0, 10, 1.5, " m", end);
    RunTenths(4);
    EXPECT_EQ(text.Shown(), "2 m");
    RunTenths(1);
    EXPECT_EQ(text.Shown(), "3 m") << "what was left of the last frame counts";
    RunTenths(11);
    EXPECT_EQ(text.Shown(), "10 m");
    EXPECT_EQ(ends, 1);
}

TEST_F(NumberChangeTest, GoesOnFromWhatIsShown) {
    number.Change(0, 10, 1.5, " m", end);
    RunTenths(16);
    text.SetText("-10");
    // Starts from the -10 in the text: 0.11 seconds a step, so after 0.6 five are done.
    number.Change(-20, 1.1, "", end);
    RunTenths(6);
    EXPECT_EQ(text.Shown(), "-15");
    RunTenths(6);
    EXPECT_EQ(text.Shown(), "-20");
    EXPECT_EQ(ends, 2);
}

TEST_F(NumberChangeTest, IsThereAtOnceWhereThereIsNothingToCount) {
    text.SetText("5");
    number.Change(5, 5, 1, "", end);
    EXPECT_EQ(text.Shown(), "5");
    number.Change(0, 1000, 0, "", end);
    EXPECT_EQ(text.Shown(), "1,000") << "no time";
    text.SetText("soon");
    number.Change(7, 2, "!", end);
    EXPECT_EQ(text.Shown(), "7!") << "from no number";
    EXPECT_EQ(ends, 3);
}
