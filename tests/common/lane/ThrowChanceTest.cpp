#include "common/lane/ThrowChance.h"

#include <gtest/gtest.h>

using namespace game;

TEST(ThrowChance, StaysSmallAndEvenAndTheSameOnEveryDevice) {
    constexpr int kCases = 2000;
    constexpr float kMass = 4, kSpeed = 5.125f; // of the starter ball
    engine::Vec3 settings;
    float drifts = 0, squares = 0;
    for (std::uint32_t chance = 1; chance <= kCases; chance++) {
        for (int pin = 0; pin < 10; pin++) {
            const engine::Vec3 setting = PinSetting(chance, pin);
            ASSERT_LE(setting.Length(), 0.00201f);
            settings += setting;
        }
        const float drift = HandDrift(chance, kMass, kSpeed);
        drifts += drift;
        squares += drift * drift;
    }
    EXPECT_LT(settings.Length() / (kCases * 10), 0.0001f);
    EXPECT_LT(std::abs(drifts / kCases), 0.0001f) << "neither side is favoured";
    EXPECT_NEAR(std::sqrt(squares / kCases), 0.001f, 0.0001f);
    EXPECT_EQ(PinSetting(7, 3), PinSetting(7, 3));
    EXPECT_NE(PinSetting(7, 3), PinSetting(7, 4));
    EXPECT_NE(PinSetting(7, 3), PinSetting(8, 3));
    EXPECT_EQ(PinSetting(0, 3), engine::Vec3());
    EXPECT_EQ(HandDrift(0, kMass, kSpeed), 0);
    const float usual = std::abs(HandDrift(7, kMass, kSpeed));
    EXPECT_LT(std::abs(HandDrift(7, kMass + 1, kSpeed)), usual);
    EXPECT_LT(std::abs(HandDrift(7, kMass, kSpeed + 1)), usual);
}
