/*
 * Checks the small deviations that are worked out from a chance number: over many chances they
 * must stay small and cancel out, and the same number must give the same deviation again. Chance 0
 * stands for none at all, so the loops start at 1.
 */
#include "common/lane/ThrowChance.h"

#include <gtest/gtest.h>

using namespace game;
using engine::Vec3;

namespace {

constexpr int kChances = 2000;
constexpr float kMass = 4, kTopSpeed = 5.125f; // of the starter ball

TEST(PinSetting, IsSmallAndFavoursNoSide) {
    Vec3 sum;
    for (std::uint32_t chance = 1; chance <= kChances; chance++)
        for (int pin = 0; pin < 10; pin++) {
            const Vec3 setting = PinSetting(chance, pin);
            ASSERT_LE(setting.Length(), 0.00201f);
            sum += setting;
        }
    // The mean of 20,000 settings has to be under a twentieth of the largest one allowed.
    EXPECT_LT(sum.Length() / (kChances * 10), 0.0001f);
}

TEST(PinSetting, FollowsFromTheChanceAndThePin) {
    EXPECT_EQ(PinSetting(7, 3), PinSetting(7, 3));
    EXPECT_NE(PinSetting(7, 3), PinSetting(7, 4));
    EXPECT_NE(PinSetting(7, 3), PinSetting(8, 3));
    EXPECT_EQ(PinSetting(0, 3), Vec3()) << "without any chance";
}

TEST(HandDrift, IsSmallAndFavoursNoSide) {
    float sum = 0, squares = 0;
    for (std::uint32_t chance = 1; chance <= kChances; chance++) {
        const float drift = HandDrift(chance, kMass, kTopSpeed);
        sum += drift;
        squares += drift * drift;
    }
    EXPECT_LT(std::abs(sum / kChances), 0.0001f);
    // The mean alone would also pass if there were no drift; the root mean square shows its usual
    // size.
    EXPECT_NEAR(std::sqrt(squares / kChances), 0.001f, 0.0001f);
    EXPECT_EQ(HandDrift(0, kMass, kTopSpeed), 0) << "without any chance";
}

TEST(HandDrift, IsLessWithABetterBall) {
    // The chance is the same throughout, so only the ball differs. The sign is dropped, as the
    // drift may go to either side.
    const float usual = std::abs(HandDrift(7, kMass, kTopSpeed));
    EXPECT_LT(std::abs(HandDrift(7, kMass + 1, kTopSpeed)), usual);
    EXPECT_LT(std::abs(HandDrift(7, kMass, kTopSpeed + 1)), usual);
}

}
