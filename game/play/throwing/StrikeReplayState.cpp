#include "engine/base/Clock.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

using engine::Vec3;

// A recorded strike in place of the player's own throw.
class StrikeReplayState : public BowlingMovementState {
protected:
    void OnEnter() override {
        BowlingMovementState::OnEnter();
        record = ReadStrike(Play().ScriptedStrike());
        Play().RunPhysics(false);
        throwPos = record.ballThrowPos;
        throwPos.y = Lane().GetBallStartPosition().y + Ball().realRadius();
        Ball().StartTurning(Play().throwParam);
        time = std::any_cast<float>(param); // since it left the hand
        Roll(0);
    }

    void OnUpdate() override {
        constexpr float kRest = 2.5f, kCheerFor = 2; // seconds: of the record's end, after the count
        constexpr float kAgainAfter = 1, kBeforeHit = 0.2f;
        constexpr float kSlowly = 0.55f;
        const float delta = engine::Clock::FrameDelta(), hitTime = record.ballHitPinTime();
        const float seconds = isAgain ? delta * kSlowly : delta;
        time += seconds;
        if (time < hitTime) {
            Roll(seconds);
        } else {
            ShowHit(seconds);
        }
        if (counted) {
            sinceCount += delta;
            if (sinceCount >= kCheerFor && !std::exchange(ended, true)) Play().EndCurrentThrow();
        } else if (!isAgain && time >= hitTime + kAgainAfter && Play().LookAgain()) {
            isAgain = true;
            hit = false;
            time = hitTime - kBeforeHit;
            Ball().Owner().SetActive(true);
            BeginTrailAnew();
        } else if (time >= record.finishTime - kRest || (isAgain && Play().DoAllLie())) {
            counted = true;
            Play().CheckThrowResult();
            StopRollingSound();
            Lane().Pins().SetPinKinematic(true);
        }
    }

private:
    BowlingBall& Ball() const { return Lane().bowlingBall(); }

    void Roll(float seconds) {
        Ball().Owner().SetPosition(Lane().Geometry().PathPoint(throwPos, Play().throwParam, time));
        Ball().Turn(seconds);
    }

    void ShowHit(float seconds) {
        if (!std::exchange(hit, true)) {
            SparkAtHit();
            StopRollingSound();
            if (isAgain)
                Lane().StrikeImpluse();
            else
                Play().BallEnterPinArea();
        }
        game::ShowHit(Lane(), record, time, seconds);
    }

    TutorialStrikeData record;
    Vec3 throwPos;
    float time = 0, sinceCount = 0;
    bool hit = false, isAgain = false, counted = false, ended = false;
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", StrikeReplayState)

}
