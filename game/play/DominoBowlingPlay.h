// The fun mode "domino": a hundred pins all along the lane, and one throw in each round. Each pin counts one.
#pragma once
#include "game/play/FunPlay.h"

namespace game {

class DominoBowlingPlay final : public FunPlay {
public:
    DominoBowlingPlay() : FunPlay(FunPlayType::dominoBowling) {}
    void CheckThrowResult() override;

private:
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void NewThrow() override;
    bool IsRoundFinish() const override { return true; }
    int Score() const override { return pinsDown; }
    void ShowScore() { Hud().SetDominoScore(totalRound - currentRound + 1, pinsDown); }

    int pinsDown = 0; // in all rounds
};

}
