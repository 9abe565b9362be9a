// One player alone on a lane, round after round. Levels and the activities say what a round is and what comes
// after the last one.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"

namespace game {

class SoloPlay : public RegularPlay {
public:
    SoloPlay();
    void Update(); // once a frame
    void Dispose() override;

    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }

    void CheckThrowResult() override; // by the rules of ten pins

protected:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;

    virtual void Reset(); // to before the first round
    virtual void NewRound();
    virtual void PrepareRound() {} // `currentRound`, which begins now
    virtual void NewThrow();
    virtual bool IsRoundFinish() const { return scores.IsRoundFinish(currentRound); }
    virtual bool IsLastRound() const { return currentRound == totalRound; } // of the one that has ended
    virtual void PlayFinish() = 0;

    StateManager throwStates{this};
    bool paused = false;
    BowlingScoreKeeper scores{1};

private:
    void EndThrowLogic();
    void SetPaused(bool pause);
};

}
