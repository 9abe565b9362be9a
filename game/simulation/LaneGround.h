// The invisible body of a lane: floor, gutters, walls and pit, made as children of its object, which stands
// on the rack centre. The children "gutter-left" and "gutter-right" are the gutters' triggers, each on its
// gutter line.
#pragma once
#include "engine/scene/Object.h"

namespace game {

class LaneGround final : public engine::Component {
public:
    void OnAwake() override;
    COMPONENT_FIELDS()

private:
    float length = 18;       // before the rack centre
    float sideLength = 1.4f; // of the high side walls
};

// Takes away balls and pins that fall into its trigger.
class DeactivateTrigger final : public engine::Component {
public:
    void OnTriggerEnter(engine::Object& other) override;
};

}
