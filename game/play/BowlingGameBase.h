// What all plays share: loading the lane, the intro, and the way back. A play is one stay on a lane, from its
// start to its result. Each kind of play is a Module that is made as the play starts; its game state updates
// and destroys it. A method that leads out of the play still finishes: it lives until the frame is over.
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
    void StartPlay();          // after that: the intro, then the first round
    virtual void Update() = 0; // once a frame
    virtual void Dispose();

    RegularBowlingScene& Lane() const; // a fault before it is loaded
    bool sceneReady = false;           // the lane is set up

protected:
    // ---- what each kind of play does, in this order
    virtual void PrepareData() = 0; // reads from MatchInfoKeeper what is played
    // Builds the lane (RegularBowlingScene::Build) and what else the play needs. Lane() isn't there yet.
    virtual void OnSceneLoadedSetup() = 0;
    virtual LaneSetup DescribeLane() const; // here: as the hall has it
    virtual void BeginPlay() = 0;           // after the intro

    virtual void OnLaneFailed() { ReturnToStart(); } // the lane can't be loaded or shown

    // Loads another lane in place of this one, and calls back. Until then there is none.
    void ChangeLane(const std::string& name, std::function<void()> onReady);
    void HideScene();
    void ReturnToStart(); // ends the play, and shows the window that has started it

private:
    void LoadLane(const std::string& name);
    void OnSceneLoaded(SceneHandle scene);
    void SetUpLane(SceneHandle scene);
    void LeaveWithoutLane();

    engine::Handle<WindowBase> start; // the window that has started the play
    std::shared_ptr<void> quiet;      // as long as the play lasts, nothing opens by itself
    std::shared_ptr<void> opening;    // until the play has begun, nothing can be touched
    SceneHandle bowlingScene;
    engine::Handle<RegularBowlingScene> lane;
    std::function<void()> sceneReadyHandler;
};

}
