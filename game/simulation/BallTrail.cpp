#include "game/simulation/BallTrail.h"

#include "engine/render/Particles.h"
#include "engine/render/Trail.h"

namespace game {

REGISTER_COMPONENT(BallTrail)
DEFINE_FIELDS(BallTrail, rollFx)

int BallTrailTier(EquipQuality quality, int level) {
    constexpr int kHighestTier = 4, kLevelsPerTier = 4;
    if (quality < EquipQuality::C || quality > EquipQuality::S) return 0;
    return std::min(int(quality) + std::max(level, 0) / kLevelsPerTier, kHighestTier);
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

// The ribbon runs below the ball.
void BallTrail::OnLateUpdate() {
    if (target) Owner().SetPosition(target->Owner().Position() - engine::Vec3::Up() * target->realRadius());
}

}
