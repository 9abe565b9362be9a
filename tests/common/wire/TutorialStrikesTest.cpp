#include "common/lane/LaneGeometry.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"

#include <gtest/gtest.h>

using namespace game;

namespace {
const std::filesystem::path kPackage = engine::Assets::PackageFolder(); // before any test changes it
}

TEST(TutorialStrikes, FlyFromTheHandIntoTheRecordedHit) {
    for (auto [name, curves] : {std::pair{"StraightStrike", false}, {"CurveStrike", true}}) {
        const TutorialStrikeData strike =
            GameUtil::GetStrikeData(*engine::ReadFile(kPackage / (std::string(name) + ".bytes")));
        EXPECT_EQ(strike.acceleration != 0, curves) << name;
        EXPECT_EQ(strike.ballThrowPos.x, curves ? -0.25f : 0) << name;
        const ThrowParam thrown{.velocityX = strike.velocityX,
                                .velocityZ = strike.velocityZ,
                                .acceleration = strike.acceleration};
        const float hit = strike.ballHitPinTime();
        const engine::Vec3 flown = LaneGeometry().PathPoint(strike.ballThrowPos, thrown, hit);
        EXPECT_LT((flown - strike.SampleBallMovePos(hit)).Length(), 0.05f) << name;
        for (const PinMovement& pin : strike.pinMovementData) EXPECT_TRUE(pin) << name;
        EXPECT_GT(strike.finishTime, hit) << name;
    }
}
