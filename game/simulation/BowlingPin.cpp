#include "game/simulation/BowlingPin.h"

#include "common/GameConstDefine.h"
#include "engine/base/Clock.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/util/Random.h"
#include "game/simulation/BowlingSceneBase.h"

namespace game {

using namespace GameConstDefine;

using engine::Quat;
using engine::Vec3;

REGISTER_COMPONENT(BowlingPin)

Vec3 BowlingPin::Top() const {
    const engine::Object* top = Owner().Find("top");
    return top ? top->Position() : Owner().ToWorld(Vec3::Up());
}

// The model whose mesh has this name is built with its front elsewhere.
Quat BowlingPin::pinInitRotation() const {
    const bool isSpecial = Owner().Find("ping_gnj");
    return Quat::Euler({0, isSpecial ? -180.f : -90.f, 0});
}

// Both ask the lane, which is there as long as its pins are.
bool BowlingPin::isFallen() const {
    return isTouched && (!Owner().IsActive() || BowlingSceneBase::Instance()->IsPinFallen(*this));
}
bool BowlingPin::isLying() const {
    return isTouched && (!Owner().IsActive() || BowlingSceneBase::Instance()->IsPinLying(*this));
}

// In a heap, pins tremble on for long. One that stands has to be upright, or it may only be about to fall.
bool BowlingPin::isSettled() const {
    constexpr float kStillSpeed = 0.15f; // metres a second
    constexpr float kStillTurn = 1;      // radians a second
    constexpr float kUpright = 0.996f;   // how high its axis rises, as a share of its length
    if (isSleep()) return true;
    return Body().Velocity().Length() < kStillSpeed && Body().AngularVelocity().Length() < kStillTurn &&
           (isFallen() || (Top() - Base()).Normalized().y > kUpright);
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
    isTouched = isSinking = false;
    SetTrigger(false);
}

void BowlingPin::Touch(bool byBall) {
    if (isTouched) return;
    isTouched = true;
    PlaySounds(byBall ? BOWLING_BALL_TAG : PIN_TAG, true);
}

// A pin that was sinking fast, and hardly sinks any more, has just landed on the floor.
void BowlingPin::MoveTo(Vec3 position, const Quat& rotation) {
    constexpr float kFast = 0.4f, kSlow = 0.1f; // metres a second
    const float before = Base().y + Top().y;
    Owner().SetPosition(position);
    Owner().SetRotation(rotation);
    const float sunk = (before - Base().y - Top().y) / 2, seconds = engine::Clock::FrameDelta();
    if (sunk > kFast * seconds) {
        isSinking = true;
    } else if (isSinking && sunk < kSlow * seconds) {
        isSinking = false;
        PlaySounds(FLOOR_TAG, false);
    }
}

void BowlingPin::SetTrigger(bool trigger) {
    if (auto* collider = Owner().GetInChildren<engine::Collider>()) collider->SetTrigger(trigger);
}
void BowlingPin::SetBounciness(float bounce) {
    if (auto* collider = Owner().GetInChildren<engine::Collider>()) collider->SetBounce(bounce);
}
void BowlingPin::SetCenterOfMass(Vec3 center) { Owner().Need<engine::RigidBody>().SetCenterOfMass(center); }

void BowlingPin::OnCollisionEnter(const engine::Collision& collision) {
    const bool byBall = collision.other.tag == BOWLING_BALL_TAG, byPin = collision.other.tag == PIN_TAG;
    const bool isFirstTouch = !isTouched && (byBall || byPin);
    if (isFirstTouch) isTouched = true;
    if (engine::Physics::IsAutomatic()) { // the player sees it happen
        PlaySounds(collision.other.tag, isFirstTouch);
    } else if (isFirstTouch) {
        isBallTouched = byBall;
        touchPos = collision.point;
    }
}

void BowlingPin::PlaySounds(std::string_view otherTag, bool isFirstTouch) const {
    AudioManager& audio = AudioManager::Instance();
    // Some of the pins are heard again, as they drop into the pit.
    if (isFirstTouch && RandomBelow(2) == 1)
        audio.PlayEffectDelay(AudioEnum::pinFallGround, 0.5f + 0.75f * float(RandomBelow(1000)) / 1000);
    if (otherTag == PIN_TAG) audio.PlayEffect(AudioEnum::pinHitPin);
    if (otherTag == BOWLING_BALL_TAG) audio.PlayEffect(AudioEnum::ballHitPin);
    if (otherTag == FLOOR_TAG && isTouched) audio.PlayEffect(AudioEnum::pinHitFloor);
}

}
