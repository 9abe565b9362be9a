// The coloured ribbon behind a ball.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "game/simulation/BowlingBall.h"

namespace game {

// 1 to 4; 0: such a ball has none.
int BallTrailTier(EquipQuality quality, int level);

class BallTrail final : public engine::Component {
public:
    static constexpr int kUpdateOrder = 25; // behind the ball, before the ribbon

    void FollowTarget(BowlingBall& ball) { target = ball; }
    void ApplyColor(const engine::Color& color);
    void ShowRollFx(bool show);

    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    engine::Handle<BowlingBall> target;
    engine::Handle<engine::Object> rollFx;
};

}
