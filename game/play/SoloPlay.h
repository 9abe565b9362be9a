// One player alone on a lane, round after round. It leads from throw to throw; levels (SinglePlay) and
// activities (ActivityPlay) say what a round is, and what comes after the last one.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"

namespace game {

class SoloPlay : public RegularPlay {
public:
    SoloPlay();
    void Update() override;
    void Dispose() override;

    // Game time stands still during a pause.
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
    bool IsPaused() const { return heldClock != nullptr; }

    void CheckThrowResult() override; // by the rules of ten pins

protected:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;

    virtual void Reset(); // back to before the first round; scores stay
    virtual void NewRound();
    virtual void PrepareRound() {} // for what a kind of play has in `currentRound`, which begins now
    virtual void NewThrow();
    virtual bool IsRoundFinish() const { return scores.IsRoundFinish(currentRound); }
    virtual bool IsLastRound() const { return currentRound == totalRound; } // no round follows this one
    virtual void PlayFinish() = 0;
    bool IsAiming() const; // or choosing a ball

    StateManager throwStates{this}; // choose a ball, aim, swing, roll
    BowlingScoreKeeper scores{1};

private:
    void EndThrowLogic();
    void SetPaused(bool paused);

    std::shared_ptr<void> heldClock; // during a pause
};

}
