// Lets physics move an object, with the colliders on it and below it.
#pragma once
#include "engine/physics/SceneBody.h"
#include "engine/scene/Object.h"

namespace engine {

class RigidBody final : public Component {
public:
    ~RigidBody() override;

    // Velocity, mass, sleep, the kinematic flag ... Move it through the object.
    PhysicsBody& Body();
    void SetCenterOfMass(Vec3 center); // zero: where the colliders put it

    void OnAwake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    COMPONENT_FIELDS()

private:
    friend class Collider;
    SceneBody& Host();
    void TakeColliders();

    float mass = 1;
    bool kinematic = false, canSleep = true;
    Vec3 centerOfMass;
    std::unique_ptr<SceneBody> host;
};

}
