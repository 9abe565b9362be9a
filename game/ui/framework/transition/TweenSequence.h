// Plays what the transitions beside it do, one after the other, forwards and backwards:
//
//     <object name="lid"><TweenSequence autoPlay="false" autoKill="false"/>
//         <MoveTransition target="." moveType="anchor-y" destValue="0 80 0" duration="0.2"/>
//         <RotateTransition target="." destValue="0 0 30" duration="0.3"/>
//     </object>
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"

namespace game {

class TweenSequence final : public engine::Component {
public:
    engine::Event<> onStart, onUpdate, onStepComplete, onComplete, onRewind;

    bool autoPlay = true; // whenever its object appears
    bool autoKill = true; // once it has ended; else it can be played again

    void Play() { sequence.Resume(); }
    void PlayForwards() { sequence.PlayForwards(); }
    void PlayBackwards() { sequence.PlayBackwards(); }
    void Pause() { sequence.Pause(); }
    void TogglePause() { sequence.IsPlaying() ? Pause() : Play(); }
    void Rewind() { sequence.Rewind(); }
    void Restart() { sequence.Restart(); }
    void Complete() { sequence.Complete(); }
    void Kill() { sequence.Kill(); } // where it stands

    COMPONENT_FIELDS()
    void OnEnable() override;

private:
    engine::Tween sequence;
};

}
