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
    engine::Event<> onStart, onPlay, onUpdate, onStepComplete, onComplete, onRewind;

    bool autoPlay = true; // whenever its object appears
    bool autoKill = true; // once it has ended; else it can be played again

    void Play() { Begin(&engine::Tween::Resume); }
    void PlayForwards() { Begin(&engine::Tween::PlayForwards); }
    void PlayBackwards() { Begin(&engine::Tween::PlayBackwards); }
    void Pause() { sequence.Pause(); }
    void TogglePause() { sequence.IsPlaying() ? Pause() : Play(); }
    void Rewind() { sequence.Rewind(); }
    void Restart() { Begin(&engine::Tween::Restart); }
    void Complete() { sequence.Complete(); }
    void Kill() { sequence.Kill(); } // where it stands

    COMPONENT_FIELDS()
    void OnEnable() override;

private:
    void Begin(void (engine::Tween::*how)());

    engine::Tween sequence;
};

}
