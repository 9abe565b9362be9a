#include "game/simulation/PinCollider.h"

#include "common/lane/LanePhysics.h"

namespace game {

REGISTER_COMPONENT(PinCollider)

PinCollider::PinCollider() : Collider(kPinBounce) {}

void PinCollider::Describe(engine::PhysicsForm& form) const {
    for (const engine::PhysicsShape& shape : PinShapes()) form.shapes.push_back(shape);
    form.centerOfMass = kPinCenterOfMass;
    form.inertiaPerMass = kPinInertia;
}

}
