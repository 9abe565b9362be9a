// Ten pins in a wandering line down the lane, another one each round, by the rules of ten pins.
#pragma once
#include "game/play/FunPlay.h"

namespace game {

class DrunkBowlingPlay final : public FunPlay {
public:
    DrunkBowlingPlay() : FunPlay(FunPlayType::drunkBowling) {}
    void Update();

    bool LookAgain() override { return false; } // they stand too far apart
    void CheckThrowResult() override;

private:
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void PrepareRound() override;

    std::vector<float> line; // where each pin stands across the lane
    float swaying = 0;       // 1 until the throw, then less and less
};

}
