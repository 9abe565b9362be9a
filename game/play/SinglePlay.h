// A single level: one player against the level's obstacles and its score.
#pragma once
#include "game/play/SoloPlay.h"
#include "game/ui/framework/CommonPopup.h"

namespace game {

struct LevelConfig;

class SinglePlay : public SoloPlay {
public:
    void ReTry();           // the whole level
    void ReplayLastRound(); // the others count

    bool HasWon() const; // perhaps with throws left
    void EndWon();       // without them

    void CheckThrowResult() override;
    void ShowVelocity(float kmh, float ratio) override;
    void ShowChangeEquip() override;
    void HideChangeEquip() override;

private:
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;
    void Reset() override;
    void PrepareRound() override;
    bool IsLastRound() const override;
    void PlayFinish() override;

    void ShowGoal();
    void UploadResult();
    void SendWin(std::function<void(const std::optional<RewardItem>&)> sent, PopupHandler givenUp);

    const LevelConfig* level = nullptr;
    bool hasObstacles = false;   // of the first round, since the intro
    std::shared_ptr<void> stake; // a win that the server hasn't heard of
};

}
