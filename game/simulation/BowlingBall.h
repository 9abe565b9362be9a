// A ball on the lane: how it is thrown, hooks, rolls and runs down a gutter, and what it has touched. Physics
// moves it after Throw and GutterMove. Whoever shows a recorded throw moves it by hand: then it is kinematic.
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

    // Leaves the hand, after ResetPosition, and physics moves it from now on.
    void Throw(const ThrowParam& thrown);
    // How the ball turns in such a throw. Only whoever moves it by hand calls these: the first at the throw,
    // and the second in each frame.
    void StartTurning(const ThrowParam& thrown);
    void Turn(float seconds);
    void ApplyForce(engine::Vec3 force) { Body().AddForce(force); }
    void GutterMove(engine::Vec3 velocity); // on along the middle of the gutter that it has fallen into
    void Stop();
    void ResetPosition(engine::Vec3 position); // at rest, as if nothing had happened
    void MarkKinematic(bool kinematic);        // true: moved by hand; false: by physics
    void SetMass(float mass) { Body().SetMass(mass); }
    void SetScale(float scale) { Owner().SetLocalScale(engine::Vec3::One() * scale); }
    // Keeps the ball between the marker's children, left and right, until it is reset.
    void SetGutterMoveLimit(const engine::Object& removeGutterCollider);
    static void SpawnHitPinEffect(engine::Vec3 position);
    engine::PhysicsBody& Body() const { return Owner().Need<engine::RigidBody>().Body(); }

    void OnFixedUpdate() override;
    void OnDisable() override;
    void OnTriggerEnter(engine::Object& other) override;
    void OnCollisionEnter(const engine::Collision& collision) override;

private:
    void PullToMiddleOf(const engine::Object& gutter);
    void KeepBetween(float left, float right); // x positions: lanes lie along the z axis

    bool moving = false; // by physics, from the throw until it ends in a gutter or stops
    bool hitPin = false, hitObstacle = false;
    engine::Handle<engine::Object> gutter; // that it has fallen into; it goes on `moving` until GutterMove
    float acceleration = 0;                // to the right: the hook
    float rollingTime = 0;                 // seconds since the throw
    std::optional<std::array<float, 2>> gutterMoveLimit;
    float rollSpeed = 0, fullRollSpeed = 0, spinSpeed = 0; // degrees a second
};

}
