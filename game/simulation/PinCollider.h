// The shape and balance of a bowling pin that stands on its object's origin.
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
