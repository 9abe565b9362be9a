#include "engine/base/Clock.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

using engine::Vec3;

// The tutorial shows a recorded strike in place of the player's own throw: up to the first pin by formula,
// then as it was recorded, and then the hit once more.
class StrikeReplayState : public BowlingMovementState {
protected:
    void OnEnter() override {
        BowlingMovementState::OnEnter();
        record = ReadStrike(Play().ScriptedStrike());
        Play().RunPhysics(false);
        throwPos = record.ballThrowPos;
        throwPos.y = Lane().GetBallStartPosition().y + Ball().realRadius();
        Ball().StartTurning(Play().throwParam);
        time = std::any_cast<float>(param); // SingleBallPullBackState tells how long it has left the hand
        Roll(0);
    }

    void OnUpdate() override {
        constexpr float kCheerSeconds = 2; // from the count to the end
        constexpr float kReplaySpeed = 0.55f;
        const float delta = engine::Clock::FrameDelta();
        const float seconds = isReplay ? delta * kReplaySpeed : delta;
        time += seconds;
        if (time < record.ballHitPinTime())
            Roll(seconds);
        else
            ShowHit(seconds);
        if (!sinceCount) return ReplayOrCount();
        const bool hasEnded = *sinceCount >= kCheerSeconds;
        *sinceCount += delta;
        if (!hasEnded && *sinceCount >= kCheerSeconds) Play().EndCurrentThrow();
    }

private:
    BowlingBall& Ball() const { return Lane().bowlingBall(); }

    void Roll(float seconds) {
        Ball().Owner().SetPosition(Lane().Geometry().PathPoint(throwPos, Play().throwParam, time));
        Ball().Turn(seconds);
    }

    void ShowHit(float seconds) {
        if (!hasHit) BeginHit();
        ShowRecordedHit(Lane(), record, time, seconds);
    }

    void BeginHit() {
        hasHit = true;
        SparkAtHit();
        StopRollingSound();
        if (isReplay)
            Lane().StrikeImpluse();
        else
            Play().BallEnterPinArea();
    }

    void ReplayOrCount() {
        constexpr float kReplayAfter = 1;  // seconds after the hit
        constexpr float kBeforeHit = 0.2f; // seconds of the roll that the replay shows, too
        constexpr float kRest = 2.5f;      // seconds at the record's end in which nothing falls any more
        const float hitTime = record.ballHitPinTime();
        if (!isReplay && time >= hitTime + kReplayAfter && Play().TryReplay()) {
            isReplay = true;
            hasHit = false;
            time = hitTime - kBeforeHit;
            Ball().Owner().SetActive(true);
            BeginTrailAnew();
        } else if (time >= record.finishTime - kRest || (isReplay && Play().DoAllLie())) {
            sinceCount = 0;
            Play().CheckThrowResult();
            StopRollingSound();
            Lane().Pins().SetPinKinematic(true);
        }
    }

    TutorialStrikeData record;
    Vec3 throwPos;
    float time = 0;                  // of the record
    std::optional<float> sinceCount; // seconds that the result has been seen; empty before
    bool isReplay = false;           // the hit is shown for the second time
    bool hasHit = false;             // in the showing that runs
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", StrikeReplayState)

}
