#include "game/play/throwing/BallPullBackState.h"
#include "game/simulation/TuningAssets.h"

#include "engine/base/Clock.h"
#include "engine/physics/Physics.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

void BallPullBackState::OnEnter() { throwPos = Lane().bowlingBall().Owner().Position(); }

float BallPullBackState::UpdateBall(float time, float pace) {
    const GameConfiguration& config = Tuning();
    const ThrowParam& thrown = Play().throwParam;
    const float range = config.ballVerticalRange, held = config.shootPullHoldTime;
    const float swing = GameUtil::GetSwingDuration(thrown.velocityZ, config), speed = pace * range / swing;
    const float drawn = engine::Clamp01(time / config.shootPullbackTime);
    const float since = std::max(time - config.shootPullbackTime, 0.f), left = since - held - swing;
    // It comes forward ever faster, until it is as fast as it rolls on, and leaves the hand in time.
    const float gains = 2 * (held + swing - swing / pace);
    const float forward = speed * (since < gains ? since * since / (2 * gains) : since - gains / 2);
    const float back = left < 0 ? range * drawn * drawn * (3 - 2 * drawn) - forward : 0, part = back / range;
    // Straight back, but into the throw's direction.
    const float aside = (thrown.velocityX + thrown.velocityXOffset) * swing * part * (1 - part) * (1 - part);
    Lane().Balls().SetBallPullThrowPosition(throwPos - Lane().Axes().right * aside, back,
                                            config.ballThrowCurve.At(part));
    return left;
}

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
        if (const float rolled = UpdateBall(currentTime); rolled >= 0) ShootBall(rolled);
    }

private:
    void ShootBall(float rolled) {
        GameLog::Log("Shoot ball");
        Play().RunPhysics(true);
        AudioManager::Instance().PlayEffect(AudioEnum::ballHitGround);
        Play().ShootBall();
        engine::Physics::Advance(rolled);
        param = rolled;
        changeToState = GetString(Play().ScriptedStrike().empty() ? EBowlingPlayState::RealtimeBowlingMovement
                                                                  : EBowlingPlayState::StrikeReplay);
    }
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", SingleBallPullBackState)

}
