// A ball: how it is thrown, hooks, rolls and runs down a gutter, and what it has touched.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "engine/physics/RigidBody.h"

namespace game {

class BallTrail;

class BowlingBall final : public engine::Component {
public:
    int ballIndex = 0;                   // slot of its player's line-up
    int configId = 0;                    // of its EquipmentData
    engine::Handle<BallTrail> ballTrail; // some have none

    bool enterGutter() const { return gutter != nullptr; }
    bool isHitPin() const { return hitPin; }
    float radius() const; // at scale 1
    float scale() const { return Owner().LocalScale().x; }
    float realRadius() const { return radius() * scale(); }

    // Physics takes it from here: for throws that are seen as they happen.
    void Throw(const ThrowParam& thrown);
    // How such a throw looks as it rolls, for whoever moves the ball by hand.
    void StartTurning(const ThrowParam& thrown);
    void Turn(float seconds);
    void ApplyForce(engine::Vec3 force) { Body().AddForce(force); }
    void GutterMove(engine::Vec3 velocity); // along the middle of the gutter that it fell into
    void Stop();
    void ResetPosition(engine::Vec3 position); // at rest, as if nothing had happened
    void MarkKinematic(bool kinematic);        // moved and turned by hand, or by physics
    void SetMass(float mass) { Body().SetMass(mass); }
    void SetScale(float scale) { Owner().SetLocalScale(engine::Vec3::One() * scale); }
    // Lets the ball come to rest between the x positions of the marker's two children, until it is reset.
    void SetGutterMoveLimit(const engine::Object& removeGutterCollider);
    void SpawnHitPinEffect(engine::Vec3 position);
    engine::PhysicsBody& Body() const { return Owner().Need<engine::RigidBody>().Body(); }

    void OnFixedUpdate() override;
    void OnDisable() override;
    void OnTriggerEnter(engine::Object& other) override;
    void OnCollisionEnter(const engine::Collision& collision) override;

private:
    bool moving = false, hitPin = false, hitObstacle = false;
    engine::Handle<engine::Object> gutter;
    std::optional<std::array<float, 2>> gutterMoveLimit;
    float acceleration = 0;
    float rollingTime = 0;
    float rollSpeed = 0, fullRollSpeed = 0, spinSpeed = 0; // degrees a second
};

}
