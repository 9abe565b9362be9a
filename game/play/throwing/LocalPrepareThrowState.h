// The player aims: slides the ball, draws the stick back and sees where the throw would go.
// BowlingOperationUI tells what the finger does. Derived states say what follows when the player lets go.
#pragma once
#include "game/core/signal/SignalMgr.h"
#include "game/play/throwing/ThrowState.h"

namespace game {

class LocalPrepareThrowState : public ThrowState {
protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

    virtual void OnValidRelease() = 0; // the player has let go: leads on to the swing, by `throwParam`
    virtual void OnResetBowlingBall(); // the player wants another ball: notes in `param` which one goes back

    void DisableInput(); // it is enabled on entry
    void MarkPocket();   // shows beginners where a ball has to hit the pins for a strike

    // ---- what the finger does; see BowlingOperationUI::Listener
    virtual void OnTouchStart();
    virtual void OnHorizonSlice(float pixels);
    virtual void OnDrag(engine::Vec2 ratio);
    virtual void OnRelease(bool isCanceled); // only lessons hear of a cancelled one
    virtual void OnTap();                    // tells how to throw

    ThrowParam throwParam; // the throw as it is aimed now
    // Where a finger wants the ball, in metres to the right of the middle. The ball follows more slowly.
    std::optional<float> wanted;

private:
    void EnableInput();
    void ShowChangeButton() { SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(true); }
    void PlaceMark(float stick);
    void TellOfTakingBack();

    double since = 0; // when the player began to aim, on the game's clock
    engine::Handle<engine::Object> mark;
    float slidFrom = 0;                          // where the ball was wanted when the finger came down
    float velocityZMax = 0, ballTrailLength = 0; // of the chosen ball
    Subscriptions signals;
};

}
