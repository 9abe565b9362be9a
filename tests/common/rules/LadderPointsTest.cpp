#include "common/rules/LadderPoints.h"

#include <gtest/gtest.h>

using namespace game;

TEST(LadderPointsTest, EarlierHallsAreNoEasierForThoseWhoHaveComeFurther) {
    const std::vector<SceneConfigData> halls{
        {.id = 0, .winAdd = 50, .loseCut = 10, .unlock = 0},
        {.id = 1, .winAdd = 40, .loseCut = 24, .unlock = 600},
        {.id = 2, .winAdd = 24, .loseCut = 28, .unlock = 1000},
        {.id = 3, .winAdd = 1, .loseCut = 99, .sceneType = 1}, // not of the ladder
    };
    const struct {
        std::size_t hall;
        int rating, win, lose; // points
    } cases[] = {
        {0, 0, 50, 0},     // there is nothing to lose
        {0, 7, 50, 7},     // but this
        {0, 599, 50, 10},  // the hall's own points
        {0, 600, 40, 24},  // those of the next one, which is open now
        {0, 1500, 24, 28}, // of the last one
        {1, 1000, 24, 28}, {1, 300, 40, 24}, {2, 300, 24, 28},
    };
    for (const auto& [hall, rating, win, lose] : cases) {
        const LadderPoints points = PointsOf(halls[hall], rating, halls);
        EXPECT_EQ(points.win, win) << hall << " at " << rating;
        EXPECT_EQ(points.lose, lose) << hall << " at " << rating;
    }
}
