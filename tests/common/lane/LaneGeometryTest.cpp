/*
 * Checks the lane's limits and the curves of a throw against values worked out by hand. Preview
 * throws at 5 metres a second from z = -5, so a point's distance divided by 5 is its time.
 */
#include "common/lane/LaneGeometry.h"

#include <gtest/gtest.h>

using namespace game;
using engine::Vec3;

namespace {

// Along z, with the rack 16 metres from the start.
const LaneGeometry kLane{.startPoint = {0, 0, -5}, .endPoint = {0, 0, 11}};
constexpr float kRadius = 0.11f;
constexpr int kPoints = 20;

AimPreview Preview(float x, float velocityX, float acceleration, float lineLength = 10) {
    const ThrowParam thrown{
        .velocityX = velocityX, .velocityZ = 5, .acceleration = acceleration, .lineLength = lineLength};
    return PreviewThrow(kLane, {x, kRadius, -5}, kRadius, thrown, kPoints);
}

TEST(LaneGeometry, KnowsItsEdges) {
    EXPECT_TRUE(kLane.WithinLaneRange({0.6f, 0, 3}));
    EXPECT_FALSE(kLane.WithinLaneRange({-0.601f, 0, 3}));
    // 0.5 + 0.11 = 0.61, beyond the edge at 0.6.
    EXPECT_FALSE(kLane.BallWithinLane({0.5f, 0, 3}, kRadius)) << "a part of it isn't";
}

TEST(LaneGeometry, KnowsWhenABallIsInTheGutter) {
    EXPECT_FALSE(kLane.IsInGutter({kLane.gutterOffset, 0, 3}));
    EXPECT_TRUE(kLane.IsInGutter({-0.75f, 0, 3}));
    // Its centre is at 0.05, lower than its radius of 0.11.
    EXPECT_FALSE(kLane.BallBeyondLane({0.7f, 0.05f, 3}, kRadius)) << "it has sunk";
}

TEST(LaneGeometry, KnowsHowFarABallHasCome) {
    // (3 + 5) / 16 = 0.5; z = 30 would give 2.19 and is capped at 1.
    EXPECT_FLOAT_EQ(kLane.Progress({0, 0, 3}), 0.5f);
    EXPECT_EQ(kLane.Progress({0, 0, 30}), 1);
}

TEST(AimPreview, BendsWithTheHook) {
    const AimPreview preview = Preview(0, -0.5f, 0.5f);
    ASSERT_EQ(preview.points.size(), std::size_t(kPoints));
    EXPECT_FALSE(preview.leavesLane);
    EXPECT_NEAR(preview.points[0].y, 0.01f, 1e-6f);
    // Point 10 of 20 is 5 metres on, after one second: -0.5 + 0.5 / 2 = -0.25.
    EXPECT_NEAR(preview.points[10].x, -0.25f, 1e-5f);
    EXPECT_NEAR(preview.points[10].z, 0, 1e-5f);
}

TEST(AimPreview, GoesStraightOnFromTheEdgeAndNoFurtherThanTheGutter) {
    const AimPreview preview = Preview(0.4f, 0.7f, -0.8f); // would hook back onto the lane
    EXPECT_TRUE(preview.leavesLane);
    float last = 0;
    // By formula, x would peak near 0.71 after 0.875 seconds and be back at 0.4 after 1.75, so a
    // falling x means the hook still acts off the lane.
    for (const Vec3& point : preview.points) {
        EXPECT_GE(point.x, last) << "at " << point.z;
        EXPECT_LE(point.x, kLane.gutterOffset + 1e-5f);
        last = point.x;
    }
}

TEST(ThrowCurve, KnowsNoGutters) {
    const ThrowParam thrown{.velocityX = 0.7f, .velocityZ = 5, .acceleration = -0.8f, .lineLength = 10};
    const std::vector<Vec3> curve = ThrowCurve(kLane, {0.6f, kRadius, -5}, kRadius, thrown, kPoints);
    ASSERT_EQ(curve.size(), std::size_t(kPoints));
    EXPECT_GT(curve[9].x, kLane.gutterOffset);
    EXPECT_LT(curve.back().x, curve[9].x) << "hooks back";
}

TEST(AimPreview, MayEndAnywhereBehindThePins) {
    // The rack is reached after 3.2 seconds: 0.18 gives 0.576 there, within 0.6, and 0.25 gives
    // 0.8. The line of 24 metres goes on behind it, where the first throw passes 0.6 as well
    // without counting as off the lane.
    EXPECT_FALSE(Preview(0, 0.18f, 0, 24).leavesLane);
    EXPECT_TRUE(Preview(0, 0.25f, 0, 24).leavesLane);
    EXPECT_TRUE(Preview(0.65f, 0, 0).leavesLane) << "off the lane from the start";
}

}
