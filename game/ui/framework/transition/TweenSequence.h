// Plays what the transitions beside it do, one after the other, forwards and backwards. It begins with what
// their targets show, not with an `initValue`:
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

    void Play() { Control(&engine::Tween::Resume); }
    void PlayForwards() { Control(&engine::Tween::PlayForwards); }
    void PlayBackwards() { Control(&engine::Tween::PlayBackwards); }
    void Restart() { Control(&engine::Tween::Restart); }
    void Pause() { sequence.Pause(); }
    void TogglePause();
    void Rewind() { sequence.Rewind(); }
    void Complete() { sequence.Complete(); }
    void Kill() { sequence.Kill(); } // where it stands

    COMPONENT_FIELDS()
    void OnEnable() override;

private:
    void Control(void (engine::Tween::*function)()); // raises onPlay if it begins to play

    engine::Tween sequence;
};

}
