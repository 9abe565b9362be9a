#include "game/simulation/Obstacles.h"

#include "common/GameConstDefine.h"
#include "common/tables/LevelConfig.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"

namespace game {

using namespace GameConstDefine;

using engine::Tween;
using engine::Vec3;

namespace {

void ApplyTag(engine::Object& object, const std::string& tag) {
    object.tag = tag;
    for (auto& child : object.Children()) ApplyTag(*child, tag);
}

}

void Obstacles::Setup(const LevelConfig& level, int round, const LaneGeometry& lane) {
    for (auto& object : std::exchange(objects, {}))
        if (object) Destroy(*object);
    if (round < 1 || round > level.LevelRounds()) return;
    for (const ObstacleConfig& config : level.roundObstacleList[round - 1].obstacleList) Place(config, lane);
}

void Obstacles::Place(const ObstacleConfig& config, const LaneGeometry& lane) {
    engine::Object* object =
        config.obstaclePrefab.empty() ? nullptr : engine::Instantiate(config.obstaclePrefab);
    if (!object) return;
    objects.push_back(*object);
    ApplyTag(*object, OBSTACLE_TAG);
    const Vec3 right = lane.axes.right, up = Vec3::Up(), forward = lane.axes.forward;
    const Vec3 place = lane.startPoint + right * config.xpos + up * config.ypos + forward * config.zpos;
    object->SetPosition(place);

    const auto slide = [&](Vec3 axis, int direction, float range, float speed) {
        if (speed <= 0) return;
        const Vec3 end = place + axis * (ObstacleConfig::GetDirectionSign(direction) * range);
        Tween::Move(*object, end, range / speed).SetCycles(Tween::kEndless, engine::CycleMode::Yoyo);
    };
    if (config.xMove)
        slide(right, config.initXMoveDir, config.xMoveRange, config.xMoveSpeed);
    else if (config.yMove)
        slide(up, config.initYMoveDir, config.yMoveRange, config.yMoveSpeed);
    else if (config.zMove)
        slide(forward, config.initZMoveDir, config.zMoveRange, config.zMoveSpeed);

    if (!config.rotate || config.rotateSpeed <= 0 || config.rotateAxis < 0 || config.rotateAxis > 2) return;
    constexpr float kTurn = 360;
    const Vec3 axes[] = {Vec3::Right(), up, forward};
    const Vec3 turn = axes[config.rotateAxis] * std::copysign(kTurn, config.GetSignedRotateSpeed());
    Tween::Rotate(*object, turn, kTurn / config.rotateSpeed, engine::RotateMode::AddWorld)
        .SetEase(engine::Ease::Linear)
        .SetCycles(Tween::kEndless, engine::CycleMode::Incremental);
}

}
