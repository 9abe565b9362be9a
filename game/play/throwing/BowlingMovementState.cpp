#include "game/play/throwing/BowlingMovementState.h"
#include "game/simulation/TuningAssets.h"

#include "engine/base/Clock.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"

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
    rolling.SetVolume(paused ? 0 : AudioManager::Instance().soundVolume());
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
    auto& trail = Lane().bowlingBall().ballTrail;
    if (!trail) return;
    trail->Owner().SetActive(false);
    trail->Owner().SetActive(true);
}

// A throw as physics has it.
class RealtimeBowlingMovementState : public BowlingMovementState {
protected:
    void OnEnter() override {
        BowlingMovementState::OnEnter();
        Play().RunPhysics(true);
        Lane().Balls().BallTrailTrigger(true);
        if (auto& trail = Lane().bowlingBall().ballTrail) trail->ShowRollFx(true);
    }

    void OnUpdate() override {
        const float delta = engine::Clock::FrameDelta();
        elapsed += delta;
        if (phase == Phase::Moving) return Move(delta);
        if (recorded > 0) ShowAgain(delta * againSpeed);
        if (phase == Phase::Again) return;
        endTimer += delta; // also while pins still fall
        if (phase == Phase::WaitCheckScore && !Play().IsCountFinal() &&
            (Play().IsBallAmongPins() || (falling += delta) < kLongestFall))
            return;
        if (phase == Phase::WaitCheckScore && endTimer > Tuning().waitCheckScoreDuration) {
            phase = Phase::WaitEnd;
            endTimer = Tuning().waitCheckScoreDuration; // however late: the result is to be read
            StopRollingSound();
            Play().CheckThrowResult();
            Play().DisplayThrowResult();
            record.finishTime = elapsed;
            Play().KeepRecord(record);
        } else if (phase == Phase::WaitEnd && endTimer > endAfter) {
            GameLog::Log("Wait end movement state");
            phase = Phase::Ended;
            Play().EndCurrentThrow();
        }
    }

private:
    static constexpr float kPinsFallFor = 3, kNothingHitFor = 3; // seconds
    static constexpr float kLongestFall = 5;
    static constexpr float kAgainAfter = 1, kBeforeHit = 0.2f; // the hit
    static constexpr float kAgainFor = 2.2f, kCheerFor = 0.5f;
    enum class Phase { Moving, Again, WaitCheckScore, WaitEnd, Ended };

    void Move(float delta) {
        RecordHit(Lane(), record, elapsed);
        if (Lane().bowlingBall().isHitPin() && !std::exchange(hasHit, true)) SparkAtHit();
        if (nearPins) {
            WatchPins(delta);
        } else if (Lane().bowlingBall().enterGutter()) {
            phase = Phase::WaitCheckScore;
            Play().BallEnterGutter();
            AudioManager::Instance().PlayEffect(AudioEnum::gutter);
        } else if (Lane().IsBallTooSlow()) {
            phase = Phase::WaitCheckScore;
            Play().BallTooSlow();
            StopRollingSound();
        } else if (Lane().IsBallEnterPinArea()) {
            nearPins = true;
            Play().BallEnterPinArea();
        }
        if (phase == Phase::Moving && elapsed > Tuning().ballMovementMaxDuration) {
            GameLog::LogError("Wait too long, force end!");
            phase = Phase::WaitCheckScore;
            Play().BallEnterPinArea();
            StopRollingSound();
        }
    }

    void WatchPins(float delta) {
        const bool hit = Lane().bowlingBall().isHitPin();
        if (hit && sinceHit == 0) StopRollingSound();
        float& timer = hit ? sinceHit : endTimer;
        timer += delta;
        if (timer > (hit ? kPinsFallFor : kNothingHitFor)) {
            GameLog::Log(hit ? "Hit finish, check score" : "enter pin area duration too long, check score");
            phase = Phase::WaitCheckScore;
        } else if (sinceHit > kAgainAfter && Play().LookAgain()) {
            phase = Phase::Again;
            Lane().bowlingBall().MarkKinematic(true);
            BeginTrailAnew();
            recorded = elapsed;
            shown = recorded - sinceHit - kBeforeHit;
            againSpeed = std::min((recorded - shown) / kAgainFor, 1.f);
        }
    }

    // The result comes as the last pin goes down; the rest is seen behind it.
    void ShowAgain(float delta) {
        if (shown >= recorded) return;
        const float hitTime = recorded - sinceHit;
        const bool hits = shown < hitTime && shown + delta >= hitTime;
        shown = std::min(shown + delta, recorded);
        ShowHit(Lane(), record, shown, delta);
        if (hits) {
            Lane().StrikeImpluse();
            SparkAtHit();
        }
        if (phase != Phase::Again || (shown < recorded && !Play().DoAllLie())) return;
        phase = Phase::WaitCheckScore;
        endTimer = Tuning().waitCheckScoreDuration;
        endAfter += kCheerFor;
    }

    Phase phase = Phase::Moving;
    bool nearPins = false, hasHit = false;
    float elapsed = 0, sinceHit = 0;
    float endTimer = 0; // what the ball spends among the pins without a hit counts too
    float endAfter = Tuning().waitEndDuration;
    float falling = 0;
    TutorialStrikeData record;
    float recorded = 0, shown = 0; // its end, and the moment that is shown again
    float againSpeed = 1;
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", RealtimeBowlingMovementState)

}
