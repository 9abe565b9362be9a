// The first play of a new player. Two lessons, each from the choice of a ball to a strike: the straight
// throw, then one from the side that curves. Both throws are recordings, so that they always strike. At the
// end he chooses his nation.
#pragma once
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"

namespace game {

class BowlingOperationUI;
class ToturialWindow;
enum class EBallType;

class ToturialPlay : public RegularPlay {
public:
    enum class EStage {
        errorRelease, // let go too early: the lesson begins again in a moment
        stage1,       // greeted, until a tap
        stage2,       // draws the stick to the first target
        stage3,       // is there, and should let go
        stage1Throw,
        stage4,           // should touch the ball
        stage5,           // slides it onto the spot
        stage6,           // draws the stick to the second target
        stage6WithinArea, // is there
        stage6Throw,
        stage7,
        stageFinish,
        newStage1, // chooses the ball for the first throw
        newStage2, // hears of the second lesson, taps, and chooses again
    };
    static constexpr float kSpot = -0.25f; // where the second throw begins, across the lane

    ToturialPlay();
    void Update(); // once a frame
    void Dispose() override;
    EStage currentStage() const { return stage; }
    void ReplayToturial(); // from the first lesson on, wherever it is now
    // After the second throw: the end, or the question whether to try once more when no pin has fallen.
    void FinishToturialTip();
    void FinishToturial(); // on to the nation, whoever asks for it first

    // How far the player has come on this device: whoever closes the game doesn't begin again.
    enum class EDone { Nothing, Lessons, Nation, Gift }; // Gift: has seen what each day brings
    static EDone Done();
    static void NoteDone(EDone done);
    static void AskQuest(); // whether the lessons were clear, unless it was answered

    // ---- for the state that aims
    void OnStageClick(); // on the ball
    void OnStageDrag(engine::Vec2 ratio);
    void OnMissed(); // he has let go, and is no further
    void Stage1InvalidRelease();
    void Stage6InvalidRelease();
    void GotoStage6();
    void ToturialShoot();
    // What the hand on the screen shows just now, to be seen as an aim line too.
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
    void EndThrow();
    void GotoAdvancedStage();
    void GotoStage5();
    void ReplayStage5();
    void PlaceArrow();
    bool HasPassed(engine::Vec2 from, engine::Vec2 to);
    void SnapTo(engine::Vec2 pixels);
    void ReachSpot();
    bool IsOnSpot(float within) const;
    bool HasCrossedSpot();

    EStage stage = EStage::stage1;
    float across = 0;                  // where the ball was last
    std::optional<engine::Vec2> drawn; // where the stick was last
    bool hasDragged = false, isFinishing = false;
    StateManager throwStates{this};
    engine::Handle<ToturialWindow> window;
    engine::Handle<engine::Object> arrow, spot, arrival; // on the lane
    engine::Connection ballChosen, ballReady;
};

}
