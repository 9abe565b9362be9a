#include "common/lane/ThrowSimulation.h"
#include "common/lane/ThrowChance.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

bool IsStrike(const SimulatedResult& result) { return result.pinStatus == 0x3ff; }

SimulatedThrow Mirrored(SimulatedThrow thrown) {
    thrown.position.x *= -1;
    thrown.velocityX *= -1;
    thrown.acceleration *= -1;
    return thrown;
}

TEST(ThrowSimulation, StrikesComeFromThePocketOnEitherSideAndHardlyEverFromTheMiddle) {
    ThrowSimulation lane;
    constexpr int kThrows = 24;
    int right = 0, left = 0, middle = 0; // strikes
    for (int i = 0; i < kThrows; i++) {
        const float part = (float(i) + 0.5f) / kThrows; // of the places where a ball may hit
        const float speed = 5 + 3 * std::fmod(part * 7, 1.f);
        const SimulatedThrow pocket = SimulatedThrow::AtHeadPin(0.045f + 0.035f * part, 5.5f, speed, -0.6f);
        const SimulatedThrow headOn = SimulatedThrow::AtHeadPin(0.02f * part - 0.01f, 1, speed, 0);
        if (IsStrike(lane.Run(pocket))) right++;
        if (IsStrike(lane.Run(Mirrored(pocket)))) left++;
        if (IsStrike(lane.Run(headOn))) middle++;
    }
    EXPECT_GT(right, kThrows / 2);
    EXPECT_GT(left, kThrows / 2);
    EXPECT_LT(middle, kThrows / 4);
}

TEST(ThrowSimulation, TheSameGestureDoesNotAlwaysStrike) {
    ThrowSimulation lane;
    constexpr int kThrows = 60;
    int strikes = 0;
    for (int chance = 1; chance <= kThrows; chance++) {
        SimulatedThrow straight{.position = {0.065f, 0, -16}, // where it strikes most
                                .velocityZ = 5.1f,
                                .ballMass = 4,
                                .ballRadius = 0.096f,
                                .chance = std::uint32_t(chance)};
        const float drift = HandDrift(straight.chance, straight.ballMass, straight.velocityZ);
        straight.velocityX = straight.velocityZ * drift;
        if (IsStrike(lane.Run(straight))) strikes++;
    }
    EXPECT_GT(strikes, kThrows / 4);
    EXPECT_LT(strikes, kThrows * 9 / 10);
}

TEST(ThrowSimulation, TheBallFallsWhereTheLaneEnds) {
    ThrowSimulation lane;
    for (const float side : {-1.f, 1.f})
        for (const auto& [across, arrives] : {std::pair{0.598f, true}, {0.602f, false}}) {
            const SimulatedThrow edge{.position = {side * across, 0, -16}, .velocityZ = 5};
            EXPECT_EQ(lane.Run(edge).hitTime > 0, arrives) << side * across;
        }
}

TEST(ThrowSimulation, RepeatsAThrowToTheBitWhateverWasThrownBefore) {
    const SimulatedThrow thrown = SimulatedThrow::AtHeadPin(0.06f, 5, 6.5f, -0.6f);
    ThrowSimulation lane, fresh;
    lane.Run(Mirrored(thrown));
    lane.Run(thrown);
    fresh.Run(thrown);
    EXPECT_EQ(lane.PinPoses(), fresh.PinPoses());
}

TEST(ThrowSimulation, CountsOnlyWhatWasTouchedAndLeavesTheOthersStill) {
    ThrowSimulation lane;
    const SimulatedThrow corner{.position = {0.55f, 0, -2}, .velocityZ = 6};
    const SimulatedResult clipped = lane.Run(corner); // the right-hand back pin
    EXPECT_EQ(clipped.pinStatus, 1 << 9);
    EXPECT_LT(clipped.untouchedDrift, 0.001f);
    EXPECT_GT(clipped.sleepTime, clipped.hitTime);
}

TEST(ThrowSimulation, AGutterBallEndsTheThrow) {
    const SimulatedThrow gutter{.position = {0.55f, 0, -2}, .velocityX = 1, .velocityZ = 6};
    const SimulatedResult missed = ThrowSimulation().Run(gutter);
    EXPECT_EQ(missed.pinStatus, 0);
    EXPECT_EQ(missed.hitTime, -1);
    EXPECT_LT(missed.steps, 25) << "at once";
}

}
