// A label that stays below a ball on the lane: its name, class, level and what it is good at. Players choose
// a ball by a tap on it, or on its label. BallLabels has one for each ball of the line-up.
#pragma once
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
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
    void OnTap();

    engine::Handle<BowlingBall> target; // empty while the label is hidden
    bool hasAppeared = false;           // once the camera sees the ball
    Part<engine::CanvasGroup> group{this, "."};
    Part<engine::TouchArea> plate{this, "plate", &BallInfoTracker::OnTap};
    Part<engine::Image> crest{this, "crest"}, sign{this, "strength"};
    Part<engine::Text> quality{this, "quality"}, level{this, "level"};
    Part<engine::Text> ballName{this, "name"}, ballType{this, "type"}, value{this, "points"};
};

}
