#include "game/play/throwing/BowlingMovementState.h"

#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/transition/Restart.h"

namespace game {

void BowlingMovementState::OnEnter() {
    AudioManager::Instance().StepMusicBack(true);
    rolling.Begin(AudioEnum::ballRolling);
}

void BowlingMovementState::OnExit() {
    AudioManager::Instance().StepMusicBack(false);
    Play().RunPhysics(false);
    StopRollingSound();
}

void BowlingMovementState::SetPaused(bool paused) {
    AudioManager::Instance().StepMusicBack(!paused);
    rolling.SetHushed(paused);
}

void BowlingMovementState::StopRollingSound() {
    rolling.End();
    Lane().Balls().BallTrailTrigger(false);
    if (const BowlingBall* ball = Lane().Balls().bowlingBall(); ball && ball->ballTrail)
        ball->ballTrail->ShowRollFx(false);
}

void BowlingMovementState::SparkAtHit() {
    BowlingBall& ball = Lane().bowlingBall();
    ball.SpawnHitPinEffect(ball.Owner().Position() + Lane().Axes().forward * ball.realRadius());
}

void BowlingMovementState::BeginTrailAnew() {
    if (auto& trail = Lane().bowlingBall().ballTrail) Restart(trail->Owner());
}

}
