#include "game/play/throwing/BallPullBackState.h"

#include "engine/base/Clock.h"
#include "engine/physics/Physics.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

void BallPullBackState::OnEnter() { throwPos = Lane().bowlingBall().Owner().Position(); }

float BallPullBackState::UpdateBall(float time, float pace) {
    const GameConfiguration& config = Tuning();
    const ThrowParam& thrown = Play().throwParam;
    const float range = config.ballVerticalRange;
    const float holdTime = config.shootPullHoldTime;
    const float swingTime = GameUtil::GetSwingDuration(thrown.velocityZ, config);
    const float sinceDrawn = std::max(time - config.shootPullbackTime, 0.f);
    const float sinceLeftHand = sinceDrawn - holdTime - swingTime;

    const float drawn = engine::Clamp01(time / config.shootPullbackTime);
    const float drawnBack = range * drawn * drawn * (3 - 2 * drawn);
    // It comes forward ever faster, until it is as fast as it will roll, and leaves the hand in time.
    const float speed = pace * range / swingTime;
    const float gainTime = 2 * (holdTime + swingTime - swingTime / pace);
    const float forward = speed * (sinceDrawn < gainTime ? sinceDrawn * sinceDrawn / (2 * gainTime)
                                                         : sinceDrawn - gainTime / 2);
    const float back = sinceLeftHand < 0 ? drawnBack - forward : 0;

    // Its furthest place is straight behind the first one; where it leaves the hand, it moves in the throw's
    // direction.
    const float part = back / range;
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
        const TutorialStrikeData record = ReadStrike(strike);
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
        param = sinceLeftHand;
        changeToState = GetString(Play().ScriptedStrike().empty() ? EBowlingPlayState::RealtimeBowlingMovement
                                                                  : EBowlingPlayState::StrikeReplay);
    }
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", SingleBallPullBackState)

}
