// What shows where a throw would go, and how the opponent draws the stick.
#pragma once
#include "common/lane/LaneGeometry.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/Object.h"

namespace game {

class AimDisplay {
public:
    void Build(bool withHand);

    void ShowLine(const AimPreview& preview); // green, or red when it leaves the lane
    void HideLine();

    // A hand at `hand`, tied to the ball.
    void ShowHand(engine::Vec3 ball, engine::Vec3 hand);
    void HideHand();
    void TurnHandTo(engine::Vec3 eye);

private:
    engine::Handle<engine::LineRenderer> line, band;
};

}
