// The player aims: slides the ball, draws the stick back and sees where the throw would go.
#pragma once
#include "engine/base/Event.h"
#include "game/play/throwing/ThrowState.h"

namespace game {

class LocalPrepareThrowState : public ThrowState {
protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

    virtual void OnValidRelease() = 0; // throws with throwParam
    virtual void OnResetBowlingBall(); // another ball is wanted: notes in `param` which one goes back

    void EnableInput();
    void DisableInput();
    void MarkPocket(); // where strikes are made, for those who don't know it yet

    virtual void OnTouchStart();
    virtual void OnHorizonSlice(float pixels);
    virtual void OnDrag(engine::Vec2 ratio);
    virtual void OnRelease(bool isCanceled);
    virtual void OnTap(); // tells how to throw

    ThrowParam throwParam;
    std::optional<float> wanted; // where a finger has slid the ball, which follows more slowly

private:
    void PlaceMark(float stick);
    void TellOfTakingBack(); // once

    double since = 0;
    engine::Handle<engine::Object> mark;
    float slidFrom = 0;
    float velocityZMax = 0, ballTrailLength = 0;
    engine::Connection changeEquipShow, changeEquipHide, resetBall, touchEnd;
};

}
