/*
 * Holds the recorded tutorial strikes in the package against the lane's path formula. For each
 * case it reads and decodes the recording and builds a throw from its velocities and acceleration.
 * It then compares where the formula and the recording put the ball at the moment of the hit.
 */
#include "common/lane/LaneGeometry.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

const std::filesystem::path kPackage = engine::Assets::PackageFolder(); // before any test changes it

// The way to the pins is drawn by formula, and what happens there is a recording.
TEST(TutorialStrikes, FlyFromTheHandIntoTheRecordedHit) {
    const struct {
        const char* name;
        bool isCurved;
        float handX;
    } cases[] = {{"StraightStrike", false, 0}, {"CurveStrike", true, -0.25f}};
    for (const auto& [name, isCurved, handX] : cases) {
        const auto bytes = engine::ReadFile(kPackage / (std::string(name) + ".bytes"));
        // ASSERT leaves the whole test, so the empty result is not dereferenced, but the cases
        // after a missing file aren't tried either.
        ASSERT_TRUE(bytes) << name;
        const TutorialStrikeData strike = GameUtil::GetStrikeData(*bytes);
        EXPECT_EQ(strike.acceleration != 0, isCurved) << name;
        EXPECT_EQ(strike.ballThrowPos.x, handX) << name;
        const ThrowParam thrown{.velocityX = strike.velocityX,
                                .velocityZ = strike.velocityZ,
                                .acceleration = strike.acceleration};
        const float hit = strike.ballHitPinTime();
        const engine::Vec3 flown = LaneGeometry().PathPoint(strike.ballThrowPos, thrown, hit);
        // If the two differed by more, the ball would jump where the recording takes over.
        EXPECT_LT((flown - strike.SampleBallMovePos(hit)).Length(), 0.05f) << name;
        for (const PinMovement& pin : strike.pinMovementData) EXPECT_TRUE(pin) << name;
        EXPECT_GT(strike.finishTime, hit) << name;
    }
}

}
