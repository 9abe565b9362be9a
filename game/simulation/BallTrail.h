// The coloured ribbon that a good ball draws behind itself. BallController makes it with the ball.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "game/simulation/BowlingBall.h"

namespace game {

// Which of the four ribbons such a ball has, from 1; 0 for none.
int BallTrailTier(EquipQuality quality, int level);

class BallTrail final : public engine::Component {
public:
    static constexpr int kUpdateOrder = 25; // behind the ball, before the ribbon

    void FollowTarget(BowlingBall& ball) { target = ball; }
    void ApplyColor(const engine::Color& color);
    void ShowRollFx(bool show); // what else is seen where the ball rolls; each throw switches it on

    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    engine::Handle<BowlingBall> target;
    engine::Handle<engine::Object> rollFx;
};

}
