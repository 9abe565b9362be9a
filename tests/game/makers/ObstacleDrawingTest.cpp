#include "game/makers/ObstacleDrawing.h"

#include <gmock/gmock.h>

using namespace testing;

namespace game {

namespace {

const LaneGeometry kLane{.startPoint = {0, 0.1f, 1}, .axes = {{0, 0, 1}, {1, 0, 0}}};

}

TEST(LevelConfig, HasAsManyRoundsAsItIsGiven) {
    LevelConfig level;
    for (auto [wanted, rounds] : {std::pair{3, 3}, {5, 5}, {2, 2}, {12, 10}, {-1, 0}}) {
        level.SetLevelRounds(wanted);
        EXPECT_EQ(level.LevelRounds(), rounds);
    }
    level.SetLevelRounds(1);
    level.roundObstacleList[0].obstacleList.resize(4);
    level.SetLevelRounds(2);
    EXPECT_EQ(level.roundObstacleList[0].obstacleList.size(), 4u);
    EXPECT_THAT(level.roundObstacleList[1].obstacleList, IsEmpty());
}

TEST(ObstacleDrawing, ShowsTheWayAndTheTurn) {
    ObstacleConfig obstacle{.xpos = 0.2f, .zpos = 5, .xMove = true, .initXMoveDir = 1, .xMoveRange = 0.5f};
    const ObstacleDrawing slides(obstacle, kLane);
    EXPECT_LT((slides.endPos - engine::Vec3{-0.3f, 0.1f, 6}).Length(), 1e-5f);
    for (const engine::Vec3& end : {slides.startPos, slides.endPos}) {
        EXPECT_GT(end.x, slides.area[0].x);
        EXPECT_LT(end.x, slides.area[2].x);
    }
    ASSERT_EQ(slides.arrows.size(), 3u);
    for (int side : {0, 1})
        EXPECT_GT(slides.arrows[std::size_t(side)][1].x, slides.endPos.x) << "points there";

    for (const int direction : {0, 1}) {
        const ObstacleConfig turning{
            .rotate = true, .rotateAxis = 1, .initRotateDirection = direction, .rotateSpeed = 90};
        const auto circle = ObstacleDrawing(turning, kLane).arrows.back();
        EXPECT_EQ(circle.size(), 51u);
        EXPECT_EQ(circle[5].x > 0, direction == 0) << "seen from above, clockwise is positive";
    }
    EXPECT_THAT(ObstacleDrawing({.rotate = true, .rotateAxis = 3}, kLane).arrows, IsEmpty());
}

}
