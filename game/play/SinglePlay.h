// A single level: the player has to reach its score, past its obstacles, and wins as soon as it is reached.
#pragma once
#include "game/play/SoloPlay.h"
#include "game/ui/framework/CommonPopup.h"

namespace game {

class BattleWindow;
struct LevelConfig;

class SinglePlay : public SoloPlay {
public:
    void ReTry();           // plays the whole level again
    void ReplayLastRound(); // the scores of the other rounds stay

    bool HasWon() const; // has reached the score
    void EndWon();       // ends the level that is won, without the throws that are left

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
    void OnRackFull() override;
    bool IsLastRound() const override { return SoloPlay::IsLastRound() || HasWon(); }
    void PlayFinish() override;

    void ShowGoal();
    void UploadResult();
    // Tells the server until it knows of the win, or the player gives it up.
    void SendWin(std::function<void(const std::optional<RewardItem>&)> sent, PopupHandler givenUp);

    engine::Handle<BattleWindow> battleWindow; // since BeginPlay
    const LevelConfig* level = nullptr;        // since the lane is loaded
    bool isFirstRoundSetUp = false;            // its obstacles stand there already during the intro
    std::shared_ptr<void> stake; // a win is sent before the game may close, until the server has taken it
};

}
