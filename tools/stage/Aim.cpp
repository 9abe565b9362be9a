#include "tools/stage/Aim.h"

#include "common/GameConstDefine.h"
#include "engine/base/Guard.h"
#include "engine/physics/Physics.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

using namespace engine;
using namespace game;

namespace {

// Metres from where the ball starts, along the lane.
constexpr float kToLastObstacle = 14, kToHeadPin = 15.3f;

// The stick of each way that is tried: straight, a step to the right, one to the left, two to the right …
constexpr int kWays = 21;
float StickOf(int way) {
    constexpr float kStep = 0.045f;
    const bool isToTheRight = way % 2 == 1;
    const int steps = (way + 1) / 2;
    return float(steps) * (isToTheRight ? kStep : -kStep);
}

// Where to hit, across the lane: beside the head pin of a full rack, otherwise the nearest pin that stands.
float TargetOn(const RegularBowlingScene& lane, float side) {
    constexpr float kPocket = 0.065f; // metres beside the head pin, from where most pins fall
    constexpr float kSameRow = 0.01f; // metres
    const BowlingPin* nearest = nullptr;
    int standing = 0;
    for (auto& pin : lane.Pins().bowlingPins()) {
        if (!pin->Owner().IsActive()) continue;
        standing++;
        if (!nearest || pin->Base().z < nearest->Base().z - kSameRow) nearest = pin.Get();
    }
    if (!nearest) return 0;
    const bool isFullRack = standing == kPinCount;
    return lane.Geometry().Across(nearest->Base()) + (isFullRack ? side * kPocket : 0);
}

// The throw of the ball that is chosen, with all its power.
ThrowParam ThrowWith(float stick) {
    const EquipItem* chosen = Module<MatchInfoKeeper>::Instance()->curChooseBall();
    if (!chosen) throw Fault("no ball is chosen");
    const float speed = GameUtil::GetBallSpeed(GetEquipAttributeInfo(*chosen).RealSpeed()); // never 0
    return GameUtil::CaculateShootParam({stick, 1}, speed, 0, BowlingPlayConfig());
}

// With the ball so far to the side that it curves back to the target.
Aim AimWith(const RegularBowlingScene& lane, float stick) {
    const ThrowParam thrown = ThrowWith(stick);
    const Vec3 arrival = lane.Geometry().PathPoint({}, thrown, kToHeadPin / thrown.velocityZ);
    const float drift = Dot(arrival, lane.Axes().right);
    return {TargetOn(lane, stick > 0 ? -1.f : 1.f) - drift, stick};
}

// Whether the ball rolls past all obstacles without leaving the lane.
bool IsWayFree(const RegularBowlingScene& lane, const Aim& aim) {
    constexpr float kStep = 0.25f; // seconds
    const LaneGeometry& geometry = lane.Geometry();
    const ThrowParam thrown = ThrowWith(aim.stick);
    const float radius = lane.bowlingBall().realRadius();
    const Vec3 start = lane.GetBallStartPosition() + Vec3::Up() * radius + lane.Axes().right * aim.across;
    const Vec3 side = lane.Axes().right * radius;
    for (float time = 0; time * thrown.velocityZ < kToLastObstacle; time += kStep) {
        const Vec3 from = geometry.PathPoint(start, thrown, time);
        const Vec3 to = geometry.PathPoint(start, thrown, time + kStep);
        if (std::abs(geometry.Across(to)) > geometry.halfWidth - radius) return false;
        for (const Vec3& edge : {side * -1, Vec3(), side}) {
            const Object* hit = Physics::Raycast(from + edge, to + edge);
            if (hit && hit->tag == GameConstDefine::OBSTACLE_TAG) return false;
        }
    }
    return true;
}

}

Aim FindAim(const RegularBowlingScene& lane) {
    for (int way = 0; way < kWays; way++) {
        const Aim aim = AimWith(lane, StickOf(way));
        const bool canStartThere = std::abs(aim.across) <= Tuning().ballHorizonRange;
        if (canStartThere && IsWayFree(lane, aim)) return aim;
    }
    return AimWith(lane, StickOf(0));
}
