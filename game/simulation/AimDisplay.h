// What is seen of aiming on the lane: a line where the throw would go, and in matches a hand that shows how
// the opponent draws the stick.
#pragma once
#include "common/lane/LaneGeometry.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/Object.h"

namespace game {

class AimDisplay {
public:
    void Build(bool withHand); // before all else

    void ShowLine(const AimPreview& preview); // green, or red when the ball would leave the lane
    void HideLine();

    // Shows the hand at `hand`, with a band to the ball.
    void ShowHand(engine::Vec3 ball, engine::Vec3 hand);
    void HideHand();
    void TurnHandTo(engine::Vec3 eye); // so that the camera there sees its front

private:
    engine::Handle<engine::LineRenderer> line;
    engine::Handle<engine::LineRenderer> band; // the hand is its child; empty without an opponent
};

}
