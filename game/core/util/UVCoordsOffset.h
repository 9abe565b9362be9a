#pragma once
#include "engine/scene/Component.h"

namespace game {

// Lets the texture of its object's mesh or line run.
class UVCoordsOffset : public engine::Component {
public:
    float speedX = 0, speedY = 0; // textures a second
    COMPONENT_FIELDS()
    void OnUpdate() override;
};

}
