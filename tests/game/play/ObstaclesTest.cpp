// Obstacles on the lanes of some levels.
#include "tests/game/play/SinglePlayTest.h"

using namespace engine;

namespace game {

TEST_F(SinglePlayTest, TheIntroPassesTheFirstObstacles) {
    GameFramework::StartSinglePlay(2);
    Until([] { return RegularBowlingScene::Instance() && Eye().z > 0; });
    ASSERT_FALSE(Obstacles().empty());
    const Handle<Object> obstacle = *Obstacles().back();
    Until([] { return Play().currentThrow == 1; });
    EXPECT_TRUE(obstacle) << "no other one in its place";
    Bowl(10);
    EXPECT_EQ(Play().currentRound, 2);
    EXPECT_FALSE(obstacle);
}

TEST_F(SinglePlayTest, ObstaclesChangeWithTheRound) {
    const LevelConfig& level = FirstLevel();
    StartLevel();
    for (int round = 0; round < level.LevelRounds(); round++) {
        if (round > 0)
            for (int i = 0; i < 2; i++) Bowl(0);
        EXPECT_EQ(Obstacles().size(), level.roundObstacleList[std::size_t(round)].obstacleList.size());
    }
    Lane().RoundObstacleSetup(level, 4);
    EXPECT_TRUE(Obstacles().empty()) << "no such round";
}

TEST_F(SinglePlayTest, ObstaclesWaitForAPausedBall) {
    StartLevel();
    Bowl(10);
    ASSERT_FALSE(Obstacles().empty());
    const Object& post = *Obstacles().front();
    Frames(10);
    Play().Pause();
    const Vec3 held = post.Position();
    Frames(10);
    EXPECT_EQ(post.Position(), held);
    Play().Resume();
    Frames(10);
    EXPECT_NE(post.Position(), held);
}

TEST_F(SinglePlayTest, ObstaclesAreHitWhereTheyAreSeen) {
    constexpr const char* kBar = "Prefab/Obstacle/bar";
    constexpr float kTop = 0.28f; // of a bar
    const ObstacleConfig gate{
        .obstaclePrefab = kBar, .zpos = 4, .yMove = true, .yMoveSpeed = 1, .yMoveRange = 1};
    const ObstacleConfig cart{
        .obstaclePrefab = kBar, .zpos = 6, .zMove = true, .zMoveSpeed = 1, .zMoveRange = 1};
    const ObstacleConfig peg{.obstaclePrefab = kBar, .zpos = 10, .rotate = true, .rotateSpeed = 180};
    FirstLevel().roundObstacleList[0] = {{gate, cart, peg}};
    StartLevel();
    const std::vector<Object*> obstacles = Obstacles();
    ASSERT_EQ(obstacles.size(), 3u);
    for (int moment = 0; moment < 12; moment++) {
        Frames(7);
        for (const Object* obstacle : obstacles)
            for (const float height : {0.02f, 0.26f, 0.3f}) {
                const Vec3 place = obstacle->ToWorld({0, height, 0}), aside{0.4f, 0, 0};
                if (place.y < 0.01f) continue; // below the lane
                EXPECT_EQ(Physics::Raycast(place - aside, place + aside) == obstacle, height < kTop)
                    << "at " << height << ", moment " << moment;
            }
    }
}

TEST_F(SinglePlayTest, ABallThatAPostThrowsAsideStaysInItsLane) {
    FirstLevel().roundObstacleList[0] = {{{.obstaclePrefab = "Prefab/Obstacle/post", .zpos = 6}}};
    StartLevel();
    Physics::SetAutomatic(false);
    constexpr float kGutter = 0.95f, kBelow = -0.3f; // its outer edge, and deeper than it is
    constexpr float kRack = 10.7f;
    BowlingBall& ball = Lane().bowlingBall();
    for (int i = -12; i <= 12; i++) {
        Lane().Balls().ResetBall();
        Lane().SetBallPositionByHorizonPos(0.0125f * float(i));
        ball.Throw({.velocityZ = 9});
        float furthest = 0, lowest = 0;
        while (ball.Owner().Position().z < kRack && !Lane().IsBallTooSlow()) { // then the throw is over
            Physics::Step();
            furthest = std::max(furthest, std::abs(ball.Owner().Position().x));
            lowest = std::min(lowest, ball.Owner().Position().y);
        }
        EXPECT_LT(furthest, kGutter) << i;
        EXPECT_GT(lowest, kBelow) << i;
    }
}

}
