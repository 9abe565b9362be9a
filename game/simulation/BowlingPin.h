// A pin of the rack, and what happened to it in this throw.
#pragma once
#include "engine/physics/RigidBody.h"

namespace game {

class BowlingPin final : public engine::Component {
public:
    int pinIndex = 0;
    bool isTouched = false; // by the ball or another pin
    // Of the first touch in a throw that is simulated ahead.
    bool isBallTouched = false;
    engine::Vec3 touchPos;

    bool isFallen() const;
    bool isLying() const;   // fallen, and down to the floor
    bool isSettled() const; // neither falls any more nor rises again by itself
    bool isSleep() const;   // at rest, held or off the lane
    engine::Vec3 Base() const { return Owner().Position(); }
    engine::Vec3 Top() const;
    engine::Quat pinInitRotation() const; // upright, as its model wants it

    // As a record shows it: heard when it is touched, and when it lands.
    void Touch(bool byBall);
    void MoveTo(engine::Vec3 position, const engine::Quat& rotation);

    void ResetPosition(engine::Vec3 position); // stands there untouched, and at rest
    void ResetPhysics();                       // the same where it is
    void MarkKinematic(bool kinematic) { Body().SetKinematic(kinematic); }
    void SetTrigger(bool trigger);
    void SetMass(float mass) { Body().SetMass(mass); }
    void SetCenterOfMass(engine::Vec3 center); // zero: where its shape has it
    void SetBounciness(float bounce);
    engine::PhysicsBody& Body() const { return Owner().Need<engine::RigidBody>().Body(); }

    void OnCollisionEnter(const engine::Collision& collision) override;

private:
    void PlaySounds(std::string_view other, bool isFirst) const;

    bool isSinking = false; // in a record
};

}
