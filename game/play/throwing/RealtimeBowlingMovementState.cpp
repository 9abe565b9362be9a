#include "engine/base/Clock.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

// In plays of one player, all moves by physics. A strike or spare is shown once more from a record.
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
        if (IsRolling()) return Roll(delta);
        if (replay) ContinueReplay(delta * replay->speed);
        if (phase == Phase::Replay) {
            const bool isLastPinDown = replay->now >= replay->end || Play().DoAllLie();
            if (!isLastPinDown) return;
            phase = Phase::WaitCheckScore; // the rest of it is seen behind the result
            SkipWait();
            endAfter += kCheerFor;
        }
        endTimer += delta; // also while pins still fall
        if (phase == Phase::WaitCheckScore) {
            if (!IsWaitingForPins(delta) && endTimer > Tuning().waitCheckScoreDuration) ShowResult();
        } else if (phase == Phase::WaitEnd && endTimer > endAfter) {
            GameLog::Log("Wait end movement state");
            phase = Phase::Ended;
            Play().EndCurrentThrow();
        }
    }

private:
    // All of them in seconds.
    static constexpr float kPinsFallFor = 3, kNothingHitFor = 3; // then the roll is over
    static constexpr float kLongestFall = 5;                     // then the result waits no longer for pins
    static constexpr float kReplayAfter = 1;                     // from the first hit to the replay
    static constexpr float kBeforeHit = 0.2f;                    // the replay begins so much before the hit
    static constexpr float kReplayFor = 2.2f;                    // a shorter record is shown more slowly
    static constexpr float kCheerFor = 0.5f;                     // by which a strike's result is seen longer
    enum class Phase {
        Rolling,
        AmongPins, // until it is known that nothing more will be hit
        Replay,
        WaitCheckScore, // for the last pins to fall
        WaitEnd,        // the result is seen
        Ended
    };

    // ---- rolling

    bool IsRolling() const { return phase == Phase::Rolling || phase == Phase::AmongPins; }

    void Roll(float delta) {
        RecordHit(Lane(), record, elapsed);
        if (!hasSparked && Lane().bowlingBall().isHitPin()) {
            hasSparked = true;
            SparkAtHit();
        }
        if (phase == Phase::AmongPins) {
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
            phase = Phase::AmongPins;
            Play().BallEnterPinArea();
        }
        if (IsRolling() && elapsed > Tuning().ballMovementMaxDuration) {
            GameLog::LogError("Wait too long, force end!");
            phase = Phase::WaitCheckScore;
            Play().BallEnterPinArea(); // looks at the pins
            StopRollingSound();
        }
    }

    void WatchPins(float delta) {
        if (!Lane().bowlingBall().isHitPin()) {
            endTimer += delta;
            if (endTimer <= kNothingHitFor) return;
            GameLog::Log("enter pin area duration too long, check score");
            phase = Phase::WaitCheckScore;
            return;
        }
        if (!sinceHit) StopRollingSound();
        sinceHit = sinceHit.value_or(0) + delta;
        if (sinceHit > kPinsFallFor) {
            GameLog::Log("Hit finish, check score");
            phase = Phase::WaitCheckScore;
        } else if (sinceHit > kReplayAfter && Play().TryReplay()) {
            BeginReplay();
        }
    }

    // ---- the replay

    void BeginReplay() {
        phase = Phase::Replay;
        Lane().bowlingBall().MarkKinematic(true);
        BeginTrailAnew();
        const float begin = elapsed - *sinceHit - kBeforeHit;
        replay = {.now = begin, .end = elapsed, .speed = std::min((elapsed - begin) / kReplayFor, 1.f)};
    }

    void ContinueReplay(float delta) {
        if (replay->now >= replay->end) return;
        const float hitTime = replay->end - *sinceHit;
        const bool hitsNow = replay->now < hitTime && replay->now + delta >= hitTime;
        replay->now = std::min(replay->now + delta, replay->end);
        ShowRecordedHit(Lane(), record, replay->now, delta);
        if (!hitsNow) return;
        Lane().StrikeImpluse();
        SparkAtHit();
    }

    // ---- the result

    // Pins that fall are waited for only so long, but a ball that may still hit others to its end.
    bool IsWaitingForPins(float delta) {
        if (Play().IsCountFinal()) return false;
        if (Play().IsBallAmongPins()) return true;
        waitedForPins += delta;
        return waitedForPins < kLongestFall;
    }

    void SkipWait() { endTimer = Tuning().waitCheckScoreDuration; } // the result's time begins

    void ShowResult() {
        phase = Phase::WaitEnd;
        SkipWait(); // however late it is: the result is to be read
        StopRollingSound();
        Play().CheckThrowResult();
        Play().DisplayThrowResult();
        record.finishTime = elapsed;
        Play().KeepRecord(record);
    }

    Phase phase = Phase::Rolling;
    bool hasSparked = false; // at the first hit
    // All of them in seconds.
    float elapsed = 0;             // since this state has begun: the record's time
    std::optional<float> sinceHit; // empty before the first pin is hit
    // For how long nothing is hit any more: among the pins, and once the roll is over. The result is shown at
    // `waitCheckScoreDuration` on this clock, and the throw ends at `endAfter`.
    float endTimer = 0, endAfter = Tuning().waitEndDuration;
    float waitedForPins = 0;

    TutorialStrikeData record;
    struct Replay {
        float now, end; // moments of the record
        float speed;    // 0.5: takes twice as long as the throw
    };
    std::optional<Replay> replay; // goes on behind the result
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", RealtimeBowlingMovementState)

}
