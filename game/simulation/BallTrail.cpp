#include "game/simulation/BallTrail.h"

#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

REGISTER_COMPONENT(BallTrail)
DEFINE_FIELDS(BallTrail, rollFx)

int BallTrailTier(EquipQuality quality, int level) {
    constexpr int kHighestTier = 4, kLevelsPerTier = 4;
    if (quality < EquipQuality::C || quality > EquipQuality::S) return 0;
    return std::min(1 + int(quality) - int(EquipQuality::C) + std::max(level, 0) / kLevelsPerTier,
                    kHighestTier);
}

void BallTrail::ApplyColor(const engine::Color& color) {
    for (auto* ribbon : Owner().AllInChildren<engine::Trail>()) {
        ribbon->look.startColor = color;
        ribbon->look.endColor = color.WithAlpha(ribbon->look.endColor.a);
    }
    for (auto* particles : Owner().AllInChildren<engine::Particles>()) particles->startColor = color;
}

void BallTrail::ShowRollFx(bool show) {
    if (rollFx) rollFx->SetActive(show);
}

// The ribbon runs on the floor below the ball, and ends where the ball falls into the pit.
void BallTrail::OnLateUpdate() {
    constexpr float kFallenHeight = -0.03f; // metres
    if (!target) return;
    engine::Vec3 foot = target->Owner().Position() - engine::Vec3::Up() * target->realRadius();
    if (const RegularBowlingScene* scene = RegularBowlingScene::Instance()) {
        const LaneGeometry& lane = scene->Geometry();
        const bool isInPit = lane.Height(foot) < kFallenHeight && lane.Progress(foot) >= 1;
        if (isInPit) return ShowRollFx(false);
        foot.y = std::min(foot.y, lane.startPoint.y);
    }
    Owner().SetPosition(foot);
}

}
