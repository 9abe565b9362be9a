#include "game/simulation/lane/BowlingPin.h"

#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "game/simulation/lane/BowlingSceneBase.h"

namespace game {

using engine::Quat;
using engine::Vec3;

REGISTER_COMPONENT(BowlingPin)

Vec3 BowlingPin::Top() const {
    const engine::Object* top = Owner().Find("top");
    return top ? top->Position() : Owner().ToWorld(Vec3::Up());
}

Quat BowlingPin::pinInitRotation() const {
    return Quat::Euler({0, Owner().Find("ping_gnj") ? -180.f : -90.f, 0});
}

bool BowlingPin::isFallen() const {
    if (!isTouched) return false;
    return !Owner().IsActive() || BowlingSceneBase::Instance()->IsPinFallen(*this);
}

bool BowlingPin::isSleep() const { return !Owner().IsActive() || Body().IsKinematic() || Body().IsAsleep(); }

void BowlingPin::ResetPosition(Vec3 position) {
    Owner().SetPosition(position);
    Owner().SetRotation(pinInitRotation());
    MarkKinematic(false);
    ResetPhysics();
}

void BowlingPin::ResetPhysics() {
    Body().SetVelocity({});
    Body().SetAngularVelocity({});
    Body().Sleep();
    isTouched = false;
    SetTrigger(false);
}

void BowlingPin::SetTrigger(bool trigger) {
    if (auto* collider = Owner().GetInChildren<engine::Collider>()) collider->SetTrigger(trigger);
}
void BowlingPin::SetBounciness(float bounce) {
    if (auto* collider = Owner().GetInChildren<engine::Collider>()) collider->SetBounce(bounce);
}
void BowlingPin::SetCenterOfMass(Vec3 center) { Owner().Need<engine::RigidBody>().SetCenterOfMass(center); }

void BowlingPin::OnCollisionEnter(const engine::Collision& collision) {
    const bool byBall = collision.other.tag == "Ball";
    if (isTouched || (!byBall && collision.other.tag != "Pin")) return;
    isTouched = true;
    if (engine::Physics::IsAutomatic()) return;
    isBallTouched = byBall;
    touchPos = collision.point;
}

}
