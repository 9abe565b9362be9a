/*
 * Checks three small parts of the engine: handles and guarded calls that go dead with their
 * target, the sense of Euler rotations, and curves made of straight lines.
 */
#include "engine/base/Entity.h"
#include "engine/math/Curve.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Handle, IsEmptyOnceItsTargetIsGone) {
    auto entity = std::make_unique<Entity>();
    Handle<Entity> handle(entity.get());
    int calls = 0;
    auto late = Guarded(entity.get(), [&] { calls++; });
    late();
    entity->Expire();
    // The entity still exists here and is only expired, yet the call must do nothing, so the count
    // stays at 1.
    late();
    EXPECT_FALSE(handle);
    EXPECT_EQ(calls, 1);
    entity = std::make_unique<Entity>();
    EXPECT_FALSE(handle) << "a reused slot must not revive it";
}

TEST(Quat, TurnsClockwiseSeenAlongTheAxis) {
    Vec3 turned = Quat::Euler({0, 90, 0}) * Vec3::Forward();
    EXPECT_NEAR(turned.x, 1, 1e-5);
    Vec3 angles = Quat::Euler({10, 200, 30}).ToEuler();
    EXPECT_NEAR(angles.x, 10, 1e-3);
    EXPECT_NEAR(angles.y, 200, 1e-3);
    EXPECT_NEAR(angles.z, 30, 1e-3);
}

TEST(Curve, FollowsItsTangentsAndStaysWithinItsEnds) {
    Curve line = Curve::Lines({{0, 0}, {1, 2}, {2, 2}});
    // A quarter of the way from 0 to 2 is 0.5. Outside the keys the nearest end holds: 2 after the
    // last, 0 before the first.
    EXPECT_FLOAT_EQ(line.At(0.25f), 0.5f);
    EXPECT_FLOAT_EQ(line.At(5), 2);
    EXPECT_FLOAT_EQ(line.At(-1), 0);
}
