// A single level: one player against the level's obstacles and its score.
#pragma once
#include "game/play/SoloPlay.h"

namespace game {

struct LevelConfig;

class SinglePlay : public SoloPlay {
public:
    void ReTry();           // the whole level
    void ReplayLastRound(); // the others count

    void CheckThrowResult() override;
    void ShowVelocity(float kmh, float ratio) override;
    void ShowChangeEquip() override;
    void HideChangeEquip() override;

private:
    LaneSetup DescribeLane() const override;
    void BeginPlay() override;
    void Reset() override;
    void PrepareRound() override;
    bool IsLastRound() const override;
    void PlayFinish() override;

    void ShowGoal();
    void UploadResult();

    const LevelConfig* level = nullptr;
};

}
