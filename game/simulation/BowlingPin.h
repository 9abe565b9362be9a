// A pin on the lane, and what has happened to it in this throw. Physics moves it, or a record by MoveTo.
// PinController makes the pins and sets them up.
#pragma once
#include "engine/physics/RigidBody.h"

namespace game {

class BowlingPin final : public engine::Component {
public:
    int pinIndex = 0;
    bool isTouched = false; // by the ball or another pin
    // Of that touch, if the throw is simulated ahead: whether it was the ball's, and where.
    bool isBallTouched = false;
    engine::Vec3 touchPos;

    bool IsOnLane() const { return Body().IsActive(); } // not one that still sinks into the floor
    bool isFallen() const;  // counts as knocked down, also while it is still falling
    bool isLying() const;   // fallen, and down on the floor or off the lane
    bool isSettled() const; // neither falls any more nor rises again by itself
    bool isSleep() const;   // at rest for physics, held in place, or off the lane
    engine::Vec3 Base() const { return Owner().Position(); }
    engine::Vec3 Top() const;
    engine::Quat pinInitRotation() const; // upright, as its model wants it

    // ---- for whoever shows a recorded throw. These make the sounds that physics would cause.
    void Touch(bool byBall); // the first touch; later ones change nothing
    void MoveTo(engine::Vec3 position, const engine::Quat& rotation);

    // ---- setting up
    void ResetPosition(engine::Vec3 position); // stands there upright, untouched and at rest
    void ResetPhysics();                       // untouched and at rest, where it is
    void MarkKinematic(bool kinematic) { Body().SetKinematic(kinematic); }
    void SetTrigger(bool trigger);
    void SetMass(float mass) { Body().SetMass(mass); }
    void SetCenterOfMass(engine::Vec3 center); // zero: where its shape has it
    void SetBounciness(float bounce);
    engine::PhysicsBody& Body() const { return Owner().Need<engine::RigidBody>().Body(); }

    void OnCollisionEnter(const engine::Collision& collision) override;

private:
    void PlaySounds(std::string_view otherTag, bool isFirstTouch) const;

    bool isSinking = false; // in the record that is shown
};

}
