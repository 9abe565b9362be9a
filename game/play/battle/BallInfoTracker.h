// A label that stays over a ball on the lane: its level and kind.
#pragma once
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"
#include "game/simulation/BowlingBall.h"
#include "game/ui/framework/View.h"

namespace game {

struct EquipItem;

class BallInfoTracker final : public View {
public:
    static constexpr int kUpdateOrder = 60; // after the camera

    void TrackBall(const EquipItem& item, BowlingBall& ball);
    void Hide();

    void OnLateUpdate() override;

private:
    engine::Handle<BowlingBall> target;
    bool fadingIn = false;
    Part<engine::CanvasGroup> group{this, "."};
    Part<engine::Text> level{this, "level"}, ballType{this, "type"};
};

}
