#include "engine/physics/Colliders.h"

#include "engine/physics/RigidBody.h"

namespace engine {

REGISTER_COMPONENT(SphereCollider)
REGISTER_COMPONENT(BoxCollider)
REGISTER_COMPONENT(CylinderCollider)
DEFINE_FIELDS(Collider, trigger, bounce)
DEFINE_DERIVED_FIELDS(SphereCollider, Collider, radius, center)
DEFINE_DERIVED_FIELDS(BoxCollider, Collider, size, center)
DEFINE_DERIVED_FIELDS(CylinderCollider, Collider, radius, height, center)

void Collider::OnEnable() {
    if (RigidBody* body = Owner().GetInParents<RigidBody>()) {
        const bool wasThereFirst = body->host != nullptr; // else it takes all colliders when it awakes
        if (wasThereFirst) body->TakeColliders();
        return;
    }
    if (!surroundings) {
        PhysicsForm form;
        Describe(form);
        form.bounce = bounce;
        form.trigger = trigger;
        surroundings = std::make_unique<SceneBody>(Owner(), 0);
        surroundings->SetForm(std::move(form));
    }
    surroundings->body.SetActive(true);
}

void Collider::OnDisable() {
    if (surroundings) surroundings->body.SetActive(false);
}

void Collider::OnDestroy() { surroundings.reset(); }

SceneBody* Collider::FindBody() {
    if (surroundings) return surroundings.get();
    const RigidBody* body = Owner().GetInParents<RigidBody>();
    return body ? body->host.get() : nullptr;
}

void Collider::SetTrigger(bool isTrigger) {
    trigger = isTrigger;
    if (SceneBody* body = FindBody()) body->SetTrigger(trigger);
}

void Collider::SetBounce(float newBounce) {
    bounce = newBounce;
    if (SceneBody* body = FindBody()) body->SetBounce(bounce);
}

// ---- shapes

void SphereCollider::Describe(PhysicsForm& form) const {
    form.shapes.push_back(PhysicsShape::Sphere(radius, center));
}

void BoxCollider::Describe(PhysicsForm& form) const {
    form.shapes.push_back(PhysicsShape::Box(size, center));
}

void CylinderCollider::Describe(PhysicsForm& form) const {
    form.shapes.push_back(PhysicsShape::Cylinder(radius, height, center));
}

}
