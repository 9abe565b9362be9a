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

// To and fro between `place` and another one, on the first axis that the row names.
void StartSliding(engine::Object& object, const ObstacleConfig& config, Vec3 place, const LaneAxes& lane) {
    const auto slide = [&](Vec3 axis, int direction, float range, float speed) {
        if (speed <= 0) return;
        const Vec3 end = place + axis * (ObstacleConfig::GetDirectionSign(direction) * range);
        Tween::Move(object, end, range / speed).SetCycles(Tween::kEndless, engine::CycleMode::Yoyo);
    };
    if (config.xMove)
        slide(lane.right, config.initXMoveDir, config.xMoveRange, config.xMoveSpeed);
    else if (config.yMove)
        slide(Vec3::Up(), config.initYMoveDir, config.yMoveRange, config.yMoveSpeed);
    else if (config.zMove)
        slide(lane.forward, config.initZMoveDir, config.zMoveRange, config.zMoveSpeed);
}

// Around an axis, by its number in the row.
void StartTurning(engine::Object& object, const ObstacleConfig& config, const LaneAxes& lane) {
    constexpr float kFullTurn = 360;
    const Vec3 axes[] = {lane.right, Vec3::Up(), lane.forward};
    if (!config.rotate || config.rotateSpeed <= 0) return;
    if (config.rotateAxis < 0 || config.rotateAxis >= int(std::size(axes))) return;
    const Vec3 turn = axes[config.rotateAxis] * std::copysign(kFullTurn, config.GetSignedRotateSpeed());
    Tween::Rotate(object, turn, kFullTurn / config.rotateSpeed, engine::RotateMode::AddWorld)
        .SetEase(engine::Ease::Linear)
        .SetCycles(Tween::kEndless, engine::CycleMode::Incremental);
}

}

void Obstacles::Setup(const LevelConfig& level, int round, const LaneGeometry& lane) {
    for (auto& object : objects)
        if (object) Destroy(*object);
    objects.clear();
    const auto& rounds = level.roundObstacleList;
    if (round < 1 || round > int(rounds.size())) return;
    for (const ObstacleConfig& config : rounds[round - 1].obstacleList) Place(config, lane);
}

void Obstacles::Place(const ObstacleConfig& config, const LaneGeometry& lane) {
    engine::Object* object =
        config.obstaclePrefab.empty() ? nullptr : engine::Instantiate(config.obstaclePrefab);
    if (!object) return; // the log says why
    objects.push_back(*object);
    ApplyTag(*object, OBSTACLE_TAG);
    const Vec3 place = lane.startPoint + lane.axes.right * config.xpos + Vec3::Up() * config.ypos +
                       lane.axes.forward * config.zpos;
    object->SetPosition(place);
    StartSliding(*object, config, place, lane.axes);
    StartTurning(*object, config, lane.axes);
}

}
