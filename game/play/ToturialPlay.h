// The tutorial: the first play of a new player. It has two lessons, each from the choice of a ball to a
// strike: the straight throw, then one from the side that curves. Both throws are recordings.
//
// This class knows how far the lesson is. ToturialWindow shows what to do, and PullStraightState, the state
// for aiming here, tells what the finger does.
#pragma once
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"

namespace game {

class ToturialWindow;
enum class EBallType;

class ToturialPlay : public RegularPlay {
public:
    // What the player does just now. The names are older than today's lessons, which go through stage1,
    // newStage1, stage2 to stage1Throw, newStage2, and then from stage4 to stageFinish.
    enum class EStage {
        errorRelease,     // has let go too early: draws again in a moment
        stage1,           // is greeted, until a tap
        stage2,           // draws the stick to the first target
        stage3,           // has the stick there, and should let go
        stage1Throw,      // sees the first throw
        stage4,           // should touch the ball
        stage5,           // slides it onto the spot
        stage6,           // draws the stick to the second target
        stage6WithinArea, // has the stick there, and should let go
        stage6Throw,      // sees the second throw
        stage7,           // has struck
        stageFinish,      // may be asked how the lessons were
        newStage1,        // chooses the ball for the first throw
        newStage2,        // hears of the second lesson, taps, and chooses again
    };
    static constexpr float kSpot = -0.25f; // where the second throw begins: metres to the right of the middle

    ToturialPlay();
    void Update() override;
    void Dispose() override;
    EStage currentStage() const { return stage; }
    void ReplayToturial(); // begins again with the first lesson
    // Ends the lessons. If no pin fell, which can't be with the present recording, offers to repeat the last.
    void FinishToturialTip();
    void FinishToturial(); // lets the player choose a nation; a second call does nothing

    // What the player has behind them on this device. Whoever closes the game goes on from there.
    enum class EDone { Nothing, Lessons, Nation, Gift }; // Gift: has seen what each day brings
    static EDone Done();
    static void NoteDone(EDone done); // and saves it
    static void AskQuest();           // whether the lessons were clear, unless the player has answered that

    // ---- for PullStraightState, in which the player aims
    void OnStageClick(); // a finger comes down
    void OnStageDrag(engine::Vec2 ratio);
    bool OnLetGo(bool isCanceled); // the stick; true if that throws
    void OnMissed();               // the finger has gone, but the player is no further
    // The pull that the hand on the screen shows just now, so that its aim line can be seen, too.
    std::optional<engine::Vec2> ShownDrag() const;

    std::string ScriptedStrike() const override;
    void CheckThrowResult() override;

protected:
    void PrepareData() override {}
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;

private:
    void Stage1();
    void ResetToturialBallPin();
    void ChooseBall(EBallType wanted);
    void OnChooseBallComplete();
    void GotoAdvancedStage();
    void GotoStage5(); // the ball is to be slid
    void ReplayStage5();
    void GotoStage6(); // puts the ball on its spot, from which the stick is drawn
    void PlaceArrow();
    void FollowSlide();
    bool IsOnSpot(float within) const;
    void ReachSpot();
    bool PassesTarget(engine::Vec2 from, engine::Vec2 to);
    void SnapTo(engine::Vec2 pixels);
    void Stage1InvalidRelease(); // the stick of the first throw was let go beside its target
    void Stage6InvalidRelease(); // that of the second
    void ToturialShoot();        // it was let go on its target
    void EndThrow();

    EStage stage = EStage::stage1;
    float across = 0;                  // where the ball was last, in metres to the right of the middle
    std::optional<engine::Vec2> drawn; // where the stick was last; empty before this finger has drawn it
    bool hasDragged = false;           // in the first lesson
    bool isFinishing = false;
    StateManager throwStates{this};
    engine::Handle<ToturialWindow> window;
    // On the lane: where to slide the ball to, the way there, and what is seen when it arrives.
    engine::Handle<engine::Object> spot, arrow, arrival;
    engine::Connection ballChosen, ballReady;
};

}
