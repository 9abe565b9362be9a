// Lets physics move an object, in the shape of the colliders on it and, not turned against it, below it.
#pragma once
#include "engine/physics/SceneBody.h"
#include "engine/scene/Object.h"

namespace engine {

class RigidBody final : public Component {
public:
    // For velocity, mass, sleep and so on. To move it, move the object; its shape, bounce and trigger are
    // those of the colliders. Made when the object awakes, or by this call if that comes first.
    PhysicsBody& Body();
    void SetCenterOfMass(Vec3 center); // zero: where the colliders put it

    void OnAwake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    COMPONENT_FIELDS()

private:
    friend class Collider;
    void MakeHost(); // unless it is there
    void TakeColliders();

    float mass = 1; // this and the next as the body begins
    bool kinematic = false, canSleep = true;
    Vec3 centerOfMass;
    std::unique_ptr<SceneBody> host; // of the body
};

}
