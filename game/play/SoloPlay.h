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

    // Game time stands still meanwhile.
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
    bool IsPaused() const { return pause != nullptr; }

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
    bool IsAiming() const; // or choosing a ball

    StateManager throwStates{this};
    BowlingScoreKeeper scores{1};

private:
    void EndThrowLogic();
    void SetPaused(bool paused);

    std::shared_ptr<void> pause;
};

}
