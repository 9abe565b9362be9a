// What transitions that are made of tweens have in common. Only for the files of this folder.
#pragma once
#include "engine/scene/Object.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

// Runs one tween, or several on one time line.
class RunningTransition : public MonoTransition {
protected:
    virtual engine::Tween Start() = 0; // a dead one when there is nothing to move
    void OnPlay() override;
    void OnStop(bool finish) override;
    void OnPause() override { tween.Pause(); }
    void OnResume() override { tween.Resume(); }
    bool IsMoving() const override { return tween.IsAlive(); }

    engine::Tween tween;
};

// One tween that moves a target, perhaps several times.
class TweenTransition : public RunningTransition {
public:
    float Length() override;
    bool IsEndless() const override { return loop < 0; }
    engine::Tween Start() override; // with all repetitions; TweenSequence calls it too
    COMPONENT_FIELDS()

protected:
    virtual engine::Tween GetTween() = 0; // a new one, which moves once
    void OnStop(bool finish) override;

    engine::Handle<engine::Object> target;
    float delay = 0, duration = 0; // seconds

private:
    bool ComesHome() const;
    int Cycles() const;

    int loop = 0; // how often it is repeated (to and fro: until it is back); -1: for ever
    engine::CycleMode loopType{};
    engine::Ease ease{};
    bool inverse = false; // from the end value back to what the target shows
};

}
