// A single level: one player against the level's obstacles and its score. The timed modes derive from it and
// change how rounds go on.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"

namespace game {

struct LevelConfig;

class SinglePlay : public RegularPlay {
public:
    SinglePlay();
    void Update(); // once a frame
    void Dispose() override;

    void Pause();
    void Resume();
    void ReTry();           // the whole level
    void ReplayLastRound(); // the others count

    void CheckThrowResult() override;
    void ShowVelocity(float kmh, float ratio) override;
    void ShowChangeEquip() override;
    void HideChangeEquip() override;

protected:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;

    virtual void Reset();
    virtual void NewRound();
    virtual void NewThrow();
    virtual void EndThrowLogic();
    virtual void PlayFinish();

    StateManager throwStates{this};
    bool paused = false;
    BowlingScoreKeeper scores{1};

private:
    void ShowGoal();
    void UploadResult();
    void SetPaused(bool pause);

    const LevelConfig* level = nullptr;
};

}
