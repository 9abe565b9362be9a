// A play: from the loading of its lane to the end. One module of each kind of play; its game state updates
// and destroys it.
#pragma once
#include "game/core/state/SceneManager.h"
#include "game/core/state/StateBase.h"

#include "game/simulation/LaneSetup.h"

namespace game {

class RegularBowlingScene;
class WindowBase;

class BowlingGameBase : public engine::Entity, public StateOwner {
public:
    // Loads the lane that MatchInfoKeeper names, or shows it again, and calls back once it is set up.
    void PrepareScene(std::function<void()> onReady);
    void StartPlay(); // the intro, then the first round
    virtual void Dispose();

    RegularBowlingScene& Lane() const; // once it is loaded
    bool sceneReady = false;

protected:
    virtual void PrepareData() = 0;         // from MatchInfoKeeper
    virtual LaneSetup DescribeLane() const; // as the hall has it
    virtual void OnSceneLoadedSetup() = 0;  // builds what the play needs; new objects belong to its lane
    virtual void BeginPlay() = 0;
    void HideScene();
    void ReturnToStart(); // to the window that has started the play, which ends
    // Another lane in place of this one; nothing of it is there until it calls back.
    void ChangeLane(const std::string& name, std::function<void()> onReady);
    virtual void OnLaneFailed(); // leads out of the play

private:
    void LoadLane(const std::string& name);
    void OnSceneLoaded(SceneHandle scene);
    void SetUpLane(SceneHandle scene);
    void GiveUp(); // says why

    engine::Handle<WindowBase> start;     // which has started the play
    std::shared_ptr<void> quiet, opening; // as long as it lasts; until its first window is there
    SceneHandle bowlingScene;
    engine::Handle<RegularBowlingScene> lane;
    std::function<void()> sceneReadyHandler;
};

}
