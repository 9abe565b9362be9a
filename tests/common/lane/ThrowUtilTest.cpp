#include "common/lane/ThrowUtil.h"

#include <gtest/gtest.h>

using namespace game;
using engine::Vec3;

namespace {

constexpr LaneAxes kAxes;
void ExpectNear(Vec3 a, Vec3 b) { EXPECT_LT((a - b).Length(), 1e-5f) << a.x << " " << a.y << " " << a.z; }

TEST(ThrowUtil, TurnsTheGestureIntoAThrow) {
    BowlingPlayDataConfiguration config;
    config.velocityXMin = 1;
    config.velocityXMax = 5;
    config.velocityZCurve = engine::Curve::Lines({{0, 0}, {1, 2}});
    config.velXAccelerationCurve = engine::Curve::Lines({{0, 0.5f}, {2, 2.5f}});
    const struct {
        engine::Vec2 stick; // how far it is pulled: 1 is full
        float velocityX, velocityZ, acceleration;
    } cases[] = {{{0, 0}, -1, 3, 0.5f},
                 {{0.5f, 0.25f}, -3, 5.5f, 1},
                 {{-0.5f, 0.25f}, 3, 5.5f, -1},
                 {{-2, 1}, 5, 8, -2.5f}}; // only the hook goes on past a full pull
    constexpr float kTopSpeed = 8, kLineLength = 6;
    for (const auto& each : cases) {
        const ThrowParam param = GameUtil::CaculateShootParam(each.stick, kTopSpeed, kLineLength, config);
        EXPECT_FLOAT_EQ(param.velocityX, each.velocityX);
        EXPECT_FLOAT_EQ(param.velocityZ, each.velocityZ);
        EXPECT_FLOAT_EQ(param.acceleration, each.acceleration);
        EXPECT_EQ(param.stickRatio, each.stick);
        EXPECT_EQ(param.lineLength, kLineLength);
    }
}

TEST(ThrowUtil, ABallWithoutSpeedStillLeavesTheHand) {
    const GameConfiguration config;
    EXPECT_FLOAT_EQ(GameUtil::GetThrowDuration(5, config), 1.6f);
    for (const float speed : {0.f, -1.f, INFINITY, NAN})
        EXPECT_FLOAT_EQ(GameUtil::GetThrowDuration(speed, config), 2);
}

TEST(ThrowUtil, ReadsTheBallsAttributes) {
    EXPECT_NEAR(GameUtil::GetBallSize(24), 0.7527f, 1e-4f);
    EXPECT_FLOAT_EQ(GameUtil::GetBallMass(16), 3.2f);
}

TEST(ThrowUtil, SetsUpTheRack) {
    const Vec3 centre{1, 0, 10};
    const float row = 0.8660254f; // between two rows, where pins are 1 apart
    EXPECT_EQ(GameUtil::GetPinPosition(centre, kAxes, 4, 1), centre);
    ExpectNear(GameUtil::GetPinPosition(centre, kAxes, 0, 1), centre + Vec3{0, 0, -2 * row});
    ExpectNear(GameUtil::GetPinPosition(centre, kAxes, 9, 1), centre + Vec3{1.5f, 0, row});
    EXPECT_EQ(GameUtil::GetPinPosition(centre, kAxes, 10, 1), centre) << "there is no such pin";
}

TEST(ThrowUtil, SetsUpTheDominoField) {
    const Vec3 end{0, 0, 20};
    const auto pin = [&](int index) {
        return GameUtil::DominoPinPosition(end, kAxes, index, 0.3f, 0.2f, 0.5f);
    };
    ExpectNear(pin(0), {0.4f, 0, 20.5f});
    ExpectNear(pin(89), {-0.4f, 0, 12});
    const Vec3 rack{0, 0, 20 - 17 * 0.5f - 0.3f * 0.8660254f};
    ExpectNear(pin(99), GameUtil::GetPinPosition(rack, kAxes, 0, 0.3f));
    ExpectNear(pin(90), GameUtil::GetPinPosition(rack, kAxes, 9, 0.3f));
}

TEST(ThrowUtil, CountsTenPinsOnly) {
    EXPECT_EQ(GameUtil::GetScore(0), 0);
    EXPECT_EQ(GameUtil::GetScore(0x3ff), 10);
    EXPECT_EQ(GameUtil::GetScore(-1), 10);
}

}
