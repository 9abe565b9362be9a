// Strike after strike, each on the next lane of the ladder. The first throw that leaves a pin ends the run.
#pragma once
#include "game/play/FunPlay.h"

namespace game {

class StrikeMasterPlay final : public FunPlay {
public:
    StrikeMasterPlay() : FunPlay(FunPlayType::strikeMaster) {}
    void Update();
    void CheckThrowResult() override;

private:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void NewRound() override;
    bool IsRoundFinish() const override { return true; }
    bool IsLastRound() const override { return hasMissed; }
    int Score() const override { return strikes; }
    void OnLaneFailed() override;

    std::vector<const SceneConfigData*> lanes; // the easiest first
    std::size_t lane = 0;
    int strikes = 0;
    bool hasMissed = false;
    bool isLaneNew = false; // and waits for its throw
};

}
