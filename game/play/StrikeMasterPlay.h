// The fun mode "strike master": each round is one throw, on the next lane of the ladder. The first throw that
// leaves a pin standing ends the run, and the strikes until then count.
#pragma once
#include "game/play/FunPlay.h"

namespace game {

class StrikeMasterPlay final : public FunPlay {
public:
    StrikeMasterPlay() : FunPlay(FunPlayType::strikeMaster) {}
    void Update() override;
    void CheckThrowResult() override;

private:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void NewRound() override;
    bool IsRoundFinish() const override { return true; }
    bool IsLastRound() const override { return hasMissed; }
    int Score() const override { return strikes; }
    void OnLaneFailed() override;

    std::vector<const SceneConfigData*> lanes; // the easiest first, never none; the last is played on and on
    std::size_t lane = 0;                      // where in `lanes` the play is
    int strikes = 0;
    bool hasMissed = false;
    bool isRoundDue = false; // another lane is there, and its round begins after a pause, if there is one
};

}
