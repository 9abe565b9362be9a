#include "game/play/throwing/BallPullBackState.h"

#include "engine/base/Clock.h"
#include "engine/physics/Physics.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

namespace {

// The swing's two movements along the lane, in metres.

float DrawnBack(float time) {
    const float range = Tuning().ballVerticalRange;
    const float part = engine::Clamp01(time / Tuning().shootPullbackTime);
    return range * part * part * (3 - 2 * part); // slow at both ends
}

// `time`: since it was drawn back. It isn't held there, but gains speed evenly until it is as fast as it will
// roll, and has come all the way as it leaves the hand. The tuning's swings are long enough for that.
float BroughtForward(float time, float swingTime, float pace) {
    const float speed = pace * Tuning().ballVerticalRange / swingTime;
    const float gainTime = 2 * (Tuning().shootPullHoldTime + swingTime - swingTime / pace);
    return speed * (time < gainTime ? time * time / (2 * gainTime) : time - gainTime / 2);
}

}

void BallPullBackState::OnEnter() { throwPos = Lane().bowlingBall().Owner().Position(); }

float BallPullBackState::UpdateBall(float time, float pace) {
    const GameConfiguration& config = Tuning();
    const ThrowParam& thrown = Play().throwParam;
    const float swingTime = GameUtil::GetSwingDuration(thrown.velocityZ, config);
    const float sinceDrawn = std::max(time - config.shootPullbackTime, 0.f);
    const float sinceLeftHand = sinceDrawn - config.shootPullHoldTime - swingTime;
    const float back = sinceLeftHand < 0 ? DrawnBack(time) - BroughtForward(sinceDrawn, swingTime, pace) : 0;

    // It goes straight back, and leaves the hand in the throw's direction.
    const float part = back / config.ballVerticalRange;
    const float aside =
        (thrown.velocityX + thrown.velocityXOffset) * swingTime * part * (1 - part) * (1 - part);
    Lane().Balls().SetBallPullThrowPosition(throwPos - Lane().Axes().right * aside, back,
                                            config.ballThrowCurve.At(part));
    return sinceLeftHand;
}

// The swing where only one player throws. It may lead to a recorded strike, as in the tutorial.
class SingleBallPullBackState : public BallPullBackState {
protected:
    void OnEnter() override {
        BallPullBackState::OnEnter();
        const std::string strike = Play().ScriptedStrike();
        if (strike.empty()) return;
        const TutorialStrikeData record = ReadStrike(strike); // lessons throw without a drift
        ThrowParam& thrown = Play().throwParam;
        thrown.velocityX = record.velocityX;
        thrown.velocityZ = record.velocityZ;
        thrown.acceleration = record.acceleration;
    }
    void OnUpdate() override {
        currentTime += engine::Clock::FrameDelta();
        const float sinceLeftHand = UpdateBall(currentTime);
        if (sinceLeftHand >= 0) ShootBall(sinceLeftHand);
    }

private:
    void ShootBall(float sinceLeftHand) {
        GameLog::Log("Shoot ball");
        Play().RunPhysics(true);
        AudioManager::Instance().PlayEffect(AudioEnum::ballHitGround);
        Play().ShootBall();
        engine::Physics::Advance(sinceLeftHand); // it left the hand between two frames
        param = sinceLeftHand;                   // StrikeReplay begins there in its record
        changeToState = GetString(Play().ScriptedStrike().empty() ? EBowlingPlayState::RealtimeBowlingMovement
                                                                  : EBowlingPlayState::StrikeReplay);
    }

    float currentTime = 0; // seconds since the player has let go
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", SingleBallPullBackState)

}
