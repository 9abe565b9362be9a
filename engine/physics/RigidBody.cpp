#include "engine/physics/RigidBody.h"

#include "engine/physics/Colliders.h"

namespace engine {

REGISTER_COMPONENT(RigidBody)
DEFINE_FIELDS(RigidBody, mass, kinematic, canSleep, centerOfMass)

void RigidBody::MakeHost() {
    if (host) return;
    host = std::make_unique<SceneBody>(Owner(), mass);
    host->body.SetKinematic(kinematic);
    host->body.SetCanSleep(canSleep);
    host->body.SetActive(IsActive());
    TakeColliders();
}

// Makes a shape of an object below the body one of the body's own object. Turned ones aren't supported: a
// shape stands upright as long as the body does.
static void MoveToBody(PhysicsShape& shape, const Object& object, const Object& body) {
    const auto toBody = [&](Vec3 point) { return body.ToLocal(object.ToWorld(point)); };
    const Vec3 origin = toBody({});
    const Vec3 unit{(toBody(Vec3::Right()) - origin).Length(), (toBody(Vec3::Up()) - origin).Length(),
                    (toBody(Vec3::Forward()) - origin).Length()};
    shape.center = toBody(shape.center);
    shape.size = shape.size * unit;
}

void RigidBody::TakeColliders() {
    PhysicsForm form;
    for (Collider* collider : Owner().AllInChildren<Collider>()) {
        collider->surroundings.reset(); // if it was there before the body
        const std::size_t first = form.shapes.size();
        collider->Describe(form);
        form.bounce = collider->bounce; // the last one's, as for the next line
        form.trigger = collider->trigger;
        if (&collider->Owner() == &Owner()) continue;
        for (std::size_t i = first; i < form.shapes.size(); i++)
            MoveToBody(form.shapes[i], collider->Owner(), Owner());
    }
    if (centerOfMass != Vec3{}) form.centerOfMass = centerOfMass;
    host->SetForm(std::move(form));
}

PhysicsBody& RigidBody::Body() {
    MakeHost();
    return host->body;
}

void RigidBody::SetCenterOfMass(Vec3 center) {
    if (center == centerOfMass) return;
    centerOfMass = center;
    if (host) TakeColliders();
}

void RigidBody::OnAwake() { MakeHost(); }
void RigidBody::OnEnable() { Body().SetActive(true); }
void RigidBody::OnDisable() { Body().SetActive(false); }
void RigidBody::OnDestroy() { host.reset(); }

}
