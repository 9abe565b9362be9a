// A bubble over the lane that tells how fast the ball was thrown, and how much of its power that took.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

class VelocityBoard final : public BubblePopupWindow {
public:
    void Show(float kmh, float ratio); // both count up from 0, before the next throw

private:
    Part<engine::Text> number{this, "number"};
    Part<engine::Image> power{this, "power"};
};

}
