// On the model of a ball with a show of its own: it forms out of embers, glows and bursts into sparks. Its
// particles are "start", "idle" and "end".
#pragma once
#include "engine/animation/Animator.h"
#include "engine/scene/Task.h"
#include "engine/tween/Tween.h"

namespace game {

class IronBall final : public engine::Component {
public:
    enum class EAct { None, Glow, Burst, Perform }; // Perform: form and burst, again and again
    void Act(EAct newAct);                          // begins it, and anew whenever the ball comes into view

    // ---- the parts of the show. The model's animation may call for them, too.
    void MakeStart();
    void MakeIdle();
    void MakeEnd();
    void Show(float time, std::function<void()> endShow = {}); // only forms the ball, in `time` seconds
    void Dissolve();                                           // hides it at once

    bool isLoop = false; // whether its event "idle" begins the glow anew; else that only shows the particles

    void OnAwake() override;
    void OnEnable() override;

private:
    engine::Task Perform();
    void AnimationEvent(const std::string& eventName);
    void ShowParticles(std::string_view group); // and none of the others
    void SetDissolve(float part);               // 0: whole, 1: nothing is seen
    void MakeWhole();
    engine::Animator& Moves() const { return Owner().Need<engine::Animator>(); }

    EAct act = EAct::None;
    engine::TaskHandle performance;
    engine::Tween forming;
};

}
