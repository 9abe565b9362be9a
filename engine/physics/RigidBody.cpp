#include "engine/physics/RigidBody.h"

#include "engine/physics/Colliders.h"

namespace engine {

REGISTER_COMPONENT(RigidBody)
DEFINE_FIELDS(RigidBody, mass, kinematic, canSleep, centerOfMass)

RigidBody::~RigidBody() = default;

SceneBody& RigidBody::Host() {
    if (host) return *host;
    host = std::make_unique<SceneBody>(Owner(), mass);
    host->body.SetKinematic(kinematic);
    host->body.SetCanSleep(canSleep);
    host->body.SetActive(IsActive());
    TakeColliders();
    return *host;
}

// Turned children aren't supported: a shape stands upright in the body's frame.
void RigidBody::TakeColliders() {
    PhysicsForm form;
    for (Collider* collider : Owner().AllInChildren<Collider>()) {
        collider->surroundings.reset();
        const std::size_t first = form.shapes.size();
        collider->Describe(form);
        form.bounce = collider->bounce;
        form.trigger = collider->trigger;
        if (&collider->Owner() == &Owner()) continue;
        auto toOwn = [&](Vec3 point) { return Owner().ToLocal(collider->Owner().ToWorld(point)); };
        for (std::size_t i = first; i < form.shapes.size(); i++) {
            PhysicsShape& shape = form.shapes[i];
            const Vec3 origin = toOwn({}),
                       unit{(toOwn(Vec3::Right()) - origin).Length(), (toOwn(Vec3::Up()) - origin).Length(),
                            (toOwn(Vec3::Forward()) - origin).Length()};
            shape.center = toOwn(shape.center);
            shape.size = shape.size * unit;
        }
    }
    if (centerOfMass != Vec3{}) form.centerOfMass = centerOfMass;
    host->SetForm(std::move(form));
}

PhysicsBody& RigidBody::Body() { return Host().body; }

void RigidBody::SetCenterOfMass(Vec3 center) {
    if (center == centerOfMass) return;
    centerOfMass = center;
    if (host) TakeColliders();
}

void RigidBody::OnAwake() { Host(); }
void RigidBody::OnEnable() { Body().SetActive(true); }
void RigidBody::OnDisable() { Body().SetActive(false); }
void RigidBody::OnDestroy() { host.reset(); }

}
