/*
 * Checks the direction of turns, the way from angles to a quaternion and back, and curves between
 * and beyond their points.
 */
#include "engine/math/Curve.h"
#include "engine/math/Vectors.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Quat, TurnsClockwiseSeenAlongTheAxis) {
    const Vec3 turned = Quat::Euler({0, 90, 0}) * Vec3::Forward();
    EXPECT_NEAR(turned.x, 1, 1e-5);
}

TEST(Quat, GivesBackItsAngles) {
    const Vec3 angles = Quat::Euler({10, 200, 30}).ToEuler(); // degrees
    EXPECT_NEAR(angles.x, 10, 1e-3);
    // More than half a turn must not come back as -160.
    EXPECT_NEAR(angles.y, 200, 1e-3);
    EXPECT_NEAR(angles.z, 30, 1e-3);
}

TEST(Curve, GoesThroughItsPointsAndStaysAtItsEnds) {
    const Curve line = Curve::Lines({{0, 0}, {1, 2}, {2, 2}});
    // A quarter of the way from 0 to 2.
    EXPECT_FLOAT_EQ(line.At(0.25f), 0.5f);
    EXPECT_FLOAT_EQ(line.At(-1), 0);
    EXPECT_FLOAT_EQ(line.At(5), 2);
}
