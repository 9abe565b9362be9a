#include "tools/stage/Aim.h"

#include "common/GameConstDefine.h"
#include "engine/physics/Physics.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

using namespace engine;
using namespace game;

namespace {

bool IsBlocked(const RegularBowlingScene& lane, Vec3 from, const ThrowParam& thrown, float radius) {
    constexpr float kPart = 0.25f; // seconds
    const Vec3 side = lane.Axes().right * radius;
    for (float time = 0; time * thrown.velocityZ < 14; time += kPart) {
        const Vec3 a = lane.Geometry().PathPoint(from, thrown, time);
        const Vec3 b = lane.Geometry().PathPoint(from, thrown, time + kPart);
        if (std::abs(lane.Geometry().Across(b)) > lane.Geometry().halfWidth - radius) return true;
        for (const Vec3& edge : {side * -1, Vec3(), side}) {
            const Object* hit = Physics::Raycast(a + edge, b + edge);
            if (hit && hit->tag == GameConstDefine::OBSTACLE_TAG) return true;
        }
    }
    return false;
}

// Beside the head pin of a full rack, else the nearest pin that stands.
float TargetOn(const RegularBowlingScene& lane, float side) {
    constexpr float kPocket = 0.065f;
    const BowlingPin* nearest = nullptr;
    int standing = 0;
    for (auto& pin : lane.Pins().bowlingPins()) {
        if (!pin->Owner().IsActive()) continue;
        standing++;
        if (!nearest || pin->Base().z < nearest->Base().z - 0.01f) nearest = pin.Get();
    }
    return nearest ? lane.Geometry().Across(nearest->Base()) + (standing == kPinCount ? side * kPocket : 0)
                   : 0;
}

}

ThrowParam ThrowWith(float stick) {
    const EquipAttributeInfo ball =
        GetEquipAttributeInfo(*Module<MatchInfoKeeper>::Instance()->curChooseBall());
    return GameUtil::CaculateShootParam({stick, 1}, GameUtil::GetBallSpeed(ball.RealSpeed()), 0,
                                        BowlingPlayConfig());
}

Aim FindAim(const RegularBowlingScene& lane) {
    constexpr float kToPins = 15.3f;
    const float radius = lane.bowlingBall().realRadius();
    // The straightest way that is free.
    Aim straight;
    for (int i = 0; i <= 20; i++) {
        const float stick = float((i + 1) / 2) * (i % 2 ? 0.045f : -0.045f);
        const ThrowParam thrown = ThrowWith(stick);
        const float drift =
            Dot(lane.Geometry().PathPoint({}, thrown, kToPins / thrown.velocityZ), lane.Axes().right);
        const Aim aim{TargetOn(lane, stick > 0 ? -1.f : 1.f) - drift, stick};
        if (i == 0) straight = aim;
        if (std::abs(aim.across) > Tuning().ballHorizonRange) continue;
        const Vec3 from = lane.GetBallStartPosition() + Vec3::Up() * radius + lane.Axes().right * aim.across;
        if (!IsBlocked(lane, from, thrown, radius)) return aim;
    }
    return straight;
}
