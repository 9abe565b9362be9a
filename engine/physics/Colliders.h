// The shapes of objects. Below a RigidBody they move with it; without one they are surroundings, which push
// what is in the way when the game moves them.
#pragma once
#include "engine/physics/SceneBody.h"
#include "engine/scene/Object.h"

namespace engine {

class RigidBody;

class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    void SetTrigger(bool isTrigger); // lets others pass and tells OnTriggerEnter
    void SetBounce(float newBounce); // two bodies rebound by the product of theirs

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    COMPONENT_FIELDS()

protected:
    explicit Collider(float bounce) : Collider() { this->bounce = bounce; }
    // Adds its shape to `form`, in the object's units.
    virtual void Describe(PhysicsForm& form) const = 0;

private:
    friend class RigidBody;
    SceneBody* Host();

    bool trigger = false;
    float bounce = 0;
    std::unique_ptr<SceneBody> surroundings;
};

class SphereCollider final : public Collider {
public:
    float Radius() const { return radius; } // not scaled
    COMPONENT_FIELDS()

private:
    void Describe(PhysicsForm& form) const override;
    float radius = 0.5f;
    Vec3 center;
};

class BoxCollider final : public Collider {
public:
    COMPONENT_FIELDS()

private:
    void Describe(PhysicsForm& form) const override;
    Vec3 size{1, 1, 1}, center;
};

class CylinderCollider final : public Collider {
public:
    COMPONENT_FIELDS()

private:
    void Describe(PhysicsForm& form) const override;
    float radius = 0.5f, height = 1; // upright
    Vec3 center;
};

}
