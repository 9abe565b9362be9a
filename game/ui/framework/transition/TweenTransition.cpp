#include "game/ui/framework/transition/TweenTransition.h"

using namespace engine;

namespace game {

void RunningTransition::OnPlay() {
    tween = Start();
    if (!tween.IsAlive()) return Finish();
    tween.OnComplete(Guarded(this, [this] { Finish(); }));
}

void RunningTransition::OnStop(bool finish) {
    tween.OnComplete({}); // whoever stops it finishes the transition
    tween.Kill(finish);
}

DEFINE_DERIVED_FIELDS(TweenTransition, MonoTransition, target, delay, duration, loop, loopType, ease, inverse)

float TweenTransition::Length() { return delay + duration * float(IsEndless() ? 1 : Cycles()); }

Tween TweenTransition::Start() {
    Tween started = GetTween();
    started.SetEase(ease).SetDelay(delay);
    if (loop != 0) started.SetCycles(Cycles(), loopType);
    if (inverse) started.SetFrom();
    return started;
}

void TweenTransition::OnStop(bool finish) {
    if (ComesHome()) tween.Rewind();
    RunningTransition::OnStop(finish && !ComesHome());
}

// What goes back and forth ends where it began, however it ends.
bool TweenTransition::ComesHome() const { return loop != 0 && loopType == CycleMode::Yoyo; }

int TweenTransition::Cycles() const {
    if (IsEndless()) return Tween::kEndless;
    const int cycles = loop + 1;
    return ComesHome() ? (cycles + 1) / 2 * 2 : cycles; // to and fro are two: from 3 to 4
}

}
