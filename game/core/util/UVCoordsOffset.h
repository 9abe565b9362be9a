// Moves the texture along its object's mesh or line, such as the line to aim with. Layouts set the speed.
#pragma once
#include "engine/scene/Component.h"

namespace game {
class UVCoordsOffset : public engine::Component {
public:
    float speedX = 0, speedY = 0; // textures a second
    COMPONENT_FIELDS()
    void OnUpdate() override;
};

}
