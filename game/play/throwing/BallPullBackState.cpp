#include "game/play/throwing/BallPullBackState.h"
#include "game/simulation/TuningAssets.h"

#include "engine/base/Clock.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

void BallPullBackState::OnEnter() { throwPos = Lane().bowlingBall().Owner().Position(); }

bool BallPullBackState::UpdateBall(float time) {
    const GameConfiguration& config = Tuning();
    const float swing = GameUtil::GetSwingDuration(Play().throwParam.velocityZ, config);
    const float held = config.shootPullbackTime + config.shootPullHoldTime;
    const float back =
        engine::Clamp01(time < held ? time / config.shootPullbackTime : 1 - (time - held) / swing);
    Lane().Balls().SetBallPullThrowPosition(throwPos, config.ballVerticalRange * back,
                                            config.ballThrowCurve.At(back));
    return time >= held + swing;
}

class SingleBallPullBackState : public BallPullBackState {
protected:
    void OnUpdate() override {
        currentTime += engine::Clock::FrameDelta();
        if (UpdateBall(currentTime)) ShootBall();
    }

private:
    void ShootBall() {
        GameLog::Log("Shoot ball");
        Play().RunPhysics(true);
        AudioManager::Instance().PlayEffect(AudioEnum::ballHitGround);
        Play().ShootBall();
        changeToState = GetString(Play().ScriptedStrike().empty() ? EBowlingPlayState::RealtimeBowlingMovement
                                                                  : EBowlingPlayState::StrikeReplay);
    }
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", SingleBallPullBackState)

}
