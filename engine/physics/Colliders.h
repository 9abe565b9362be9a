// The shapes that objects have for physics. On the object of a RigidBody, or below it, they are parts of that
// body: disabled ones too, and destroyed ones until another is enabled. Without one they are surroundings:
// only the game moves them, and then they push what is in the way.
#pragma once
#include "engine/physics/SceneBody.h"
#include "engine/scene/Object.h"

namespace engine {

class RigidBody;

class Collider : public Component {
public:
    Collider() = default;

    // The same holds for all colliders of a body: the last one to say so wins, until another one is enabled;
    // then it is the lowest in the layout.
    void SetTrigger(bool isTrigger); // lets others pass, and tells OnTriggerEnter of them
    void SetBounce(float newBounce); // two bodies rebound by the product of theirs

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    COMPONENT_FIELDS()

protected:
    explicit Collider(float bounce) : bounce(bounce) {}
    // Adds its shape to `form`, in the object's units.
    virtual void Describe(PhysicsForm& form) const = 0;

private:
    friend class RigidBody;
    SceneBody* FindBody(); // that it is part of; null before there is one

    bool trigger = false;
    float bounce = 0;
    std::unique_ptr<SceneBody> surroundings; // its own body, unless it belongs to a RigidBody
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
