// The shape and balance of a bowling pin that stands on its object's origin, as in throws that are simulated
// without graphics. Pins' layouts have it.
#pragma once
#include "engine/physics/Colliders.h"

namespace game {

class PinCollider final : public engine::Collider {
public:
    PinCollider();

private:
    void Describe(engine::PhysicsForm& form) const override;
};

}
