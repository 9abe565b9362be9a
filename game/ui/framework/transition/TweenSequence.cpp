#include "game/ui/framework/transition/TweenSequence.h"

#include "game/ui/framework/transition/TweenTransition.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TweenSequence)
DEFINE_FIELDS(TweenSequence, autoPlay, autoKill)

void TweenSequence::OnEnable() {
    sequence.Kill();
    Sequence all = Sequence::Create(*this);
    for (auto& component : Owner().Components()) {
        auto* transition = dynamic_cast<TweenTransition*>(component.get());
        if (transition) all.Append(transition->Start());
    }
    const auto raise = [this](Event<>& event) { return Guarded(this, [&event] { event.Raise(); }); };
    all.OnStart(raise(onStart)).OnUpdate(raise(onUpdate)).OnCycle(raise(onStepComplete));
    all.OnComplete(raise(onComplete)).OnRewind(raise(onRewind));
    if (!autoKill) all.SetKept();
    all.Pause();
    sequence = all;
    if (autoPlay) Play();
}

void TweenSequence::TogglePause() {
    if (sequence.IsPlaying())
        Pause();
    else
        Play();
}

void TweenSequence::Control(void (Tween::*function)()) {
    const bool wasPlaying = sequence.IsPlaying();
    (sequence.*function)();
    if (!wasPlaying && sequence.IsPlaying()) onPlay.Raise();
}

}
