// The fun mode "drunk bowling": ten pins stand one behind the other, in a line that wanders down the lane,
// and sway while the player aims. Each round has another line. Scores follow the rules of ten pins.
#pragma once
#include "game/play/FunPlay.h"

namespace game {

class DrunkBowlingPlay final : public FunPlay {
public:
    DrunkBowlingPlay() : FunPlay(FunPlayType::drunkBowling) {}
    void Update() override;

    bool TryReplay() override { return false; } // pins stand too far apart to be seen from close by
    void CheckThrowResult() override;

private:
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void PrepareRound() override;

    std::vector<float> line; // where each pin stands across the lane, in metres from its middle
    float swaying = 0;       // how strongly pins sway: 1 while the player aims, 0 soon after the throw
};

}
