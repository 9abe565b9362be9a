#include "game/simulation/BowlingBall.h"

#include "common/GameConstDefine.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameLog.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/BowlingSceneBase.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using namespace GameConstDefine;

using engine::Quat;
using engine::Vec3;

REGISTER_COMPONENT(BowlingBall)

namespace {
// In a gutter, a ball that is slower than the first is pushed on with the second. Metres a second.
constexpr float kSlowestGutterRun = 0.1f, kPushedGutterRun = 5;
constexpr float kGutterPull = 20; // a second: how soon a ball lies in the gutter's middle
// Balls exist only while their lane does.
const LaneAxes& Lane() { return BowlingSceneBase::Instance()->Axes(); }
}

float BowlingBall::radius() const { return Owner().Need<engine::SphereCollider>().Radius(); }

void BowlingBall::Throw(const ThrowParam& thrown) {
    GameLog::LogFormat("throw ball  {0}", ToString(thrown));
    gutter.Reset();
    moving = true;
    MarkKinematic(false);
    Body().SetVelocity(Lane().forward * thrown.velocityZ +
                       Lane().right * (thrown.velocityX + thrown.velocityXOffset));
    acceleration = thrown.acceleration;
    StartTurning(thrown);
}

void BowlingBall::StartTurning(const ThrowParam& thrown) {
    rollingTime = rollSpeed = 0;
    const GameConfiguration& config = Tuning();
    const float pull = engine::Clamp01(thrown.stickRatio.y);
    fullRollSpeed = engine::ToDegrees(thrown.velocityZ / radius()) * config.ballRollRotSpeedMultiplier *
                    engine::Lerp(config.rotateRatioMultiplier.x, config.rotateRatioMultiplier.y, pull);
    const float strongestHook = BowlingPlayConfig().velXAccelerationCurve.At(1);
    const float hook = strongestHook > 0 ? engine::Clamp01(std::abs(thrown.acceleration) / strongestHook) : 0;
    spinSpeed = engine::Lerp(config.ballSpinSpeedRange.x, config.ballSpinSpeedRange.y, hook) *
                (thrown.acceleration >= 0 ? 1.f : -1.f);
}

void BowlingBall::OnFixedUpdate() {
    if (moving) {
        ApplyForce(Lane().right * (Body().Mass() * acceleration));
        Turn(engine::Physics::kStep);
    } else if (gutter) {
        PullToMiddleOf(*gutter);
    }
    if (gutterMoveLimit) KeepBetween(gutterMoveLimit->front(), gutterMoveLimit->back());
}

// The ball slides there, and not past it.
void BowlingBall::PullToMiddleOf(const engine::Object& middle) {
    const float off = Dot(middle.Position() - Owner().Position(), Lane().right);
    const float speed = Dot(Body().Velocity(), Lane().right);
    ApplyForce(Lane().right * (Body().Mass() * kGutterPull * (kGutterPull * off - 2 * speed)));
}

void BowlingBall::KeepBetween(float left, float right) {
    const Vec3 position = Owner().Position(), velocity = Body().Velocity();
    const float x = std::clamp(position.x, left, right);
    if (x != position.x) Owner().SetPosition({x, position.y, position.z});
    // The nearer to the limit, the slower: as if it rolled up the side of a round gutter.
    const float aside = std::clamp(velocity.x, kGutterPull * (left - x), kGutterPull * (right - x));
    if (aside != velocity.x) Body().SetVelocity({aside, velocity.y, velocity.z});
}

// Only for the eye: the floor has no grip on the ball.
void BowlingBall::Turn(float seconds) {
    const GameConfiguration& config = Tuning();
    rollingTime += seconds;
    if (rollingTime > config.ballStartRollTime)
        rollSpeed = std::min(rollSpeed + config.ballStartRotateSpeed * seconds, fullRollSpeed);
    Quat turn;
    if (moving && hitPin) {
        const Vec3 velocity = Body().Velocity(), axis = Cross(Vec3::Up(), velocity);
        // So many degrees in a step of physics, which alone turns a ball that is `moving`.
        if (axis.Length() > 1e-3f) turn = Quat::AngleAxis(velocity.Length(), axis.Normalized());
    } else {
        turn = Quat::AngleAxis(rollSpeed * seconds, Lane().right) *
               Quat::AngleAxis(spinSpeed * seconds, Vec3::Up());
    }
    Owner().SetRotation(turn * Owner().Rotation());
}

void BowlingBall::GutterMove(Vec3 velocity) {
    moving = false;
    const bool isStuck = velocity.Length() < kSlowestGutterRun;
    const float along = Dot(velocity, Lane().forward);
    const float wanted = isStuck ? kPushedGutterRun : std::abs(along); // never back towards the bowler
    Body().SetVelocity(velocity + Lane().forward * (wanted - along));
    Body().SetAngularVelocity(Lane().right * engine::ToRadians(rollSpeed));
}

void BowlingBall::Stop() {
    Body().SetVelocity({});
    Body().SetAngularVelocity({});
    moving = false;
}

void BowlingBall::MarkKinematic(bool kinematic) {
    Body().SetKinematic(kinematic);
    if (kinematic) moving = false;
}

void BowlingBall::ResetPosition(Vec3 position) {
    Owner().SetPosition(position);
    Stop();
    gutter.Reset();
    gutterMoveLimit.reset();
    hitPin = hitObstacle = false;
}

void BowlingBall::SetGutterMoveLimit(const engine::Object& removeGutterCollider) {
    const auto& lines = removeGutterCollider.Children();
    gutterMoveLimit = {lines.at(0)->Position().x, lines.at(1)->Position().x};
}

void BowlingBall::SpawnHitPinEffect(Vec3 position) {
    engine::Object* effect = engine::Instantiate("Prefab/UI/Fx_hit");
    if (!effect) return;
    effect->SetPosition(position);
    DestroyAfter(*effect, 1);
}

void BowlingBall::OnDisable() {
    if (ballTrail) ballTrail->ShowRollFx(false);
}

void BowlingBall::OnTriggerEnter(engine::Object& other) {
    if (other.tag == GUTTER_TAG) gutter = &other;
}

void BowlingBall::OnCollisionEnter(const engine::Collision& collision) {
    if (collision.other.tag == PIN_TAG) hitPin = true;
    if (collision.other.tag == OBSTACLE_TAG && !hitObstacle) {
        GameLog::LogFormat("Hit obstacle");
        AudioManager::Instance().PlayEffect(AudioEnum::obstacle);
        hitObstacle = true;
    }
}

}
