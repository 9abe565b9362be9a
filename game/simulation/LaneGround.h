// The invisible body of a lane, on which balls roll and pins stand: floor, gutters, walls and pit. Layouts
// put it on an object at the rack's centre, and it makes the parts as that object's children. Those called
// "gutter-left" and "gutter-right" are triggers, each in the middle of its gutter.
#pragma once
#include "engine/scene/Object.h"

namespace game {

class LaneGround final : public engine::Component {
public:
    void OnAwake() override;
    COMPONENT_FIELDS()

private:
    // As in LaneSize, which explains them.
    float length = 18;
    float sideLength = 1.4f;
};

// Takes away balls and pins that fall into its trigger.
class DeactivateTrigger final : public engine::Component {
public:
    void OnTriggerEnter(engine::Object& other) override;
};

}
