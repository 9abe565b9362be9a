// On the model of a ball with a show of its own: it forms out of embers, glows, and bursts into sparks. Its
// particles are in the groups "start", "idle" and "end".
#pragma once
#include "engine/animation/Animator.h"
#include "engine/scene/Task.h"
#include "engine/tween/Tween.h"

namespace game {

class IronBall final : public engine::Component {
public:
    enum class EAct { None, Glow, Burst, Perform }; // Perform: form and burst, again and again
    void Act(EAct newAct);                          // and anew whenever it comes back into view

    void MakeStart();
    void MakeIdle();
    void MakeEnd();
    // Fades the ball in, in `time` seconds.
    void Show(float time, std::function<void()> endShow = {});
    void Dissolve(); // hides it at once

    bool isLoop = false; // glowing begins anew each time its animation has come there

    void OnAwake() override;
    void OnEnable() override;

private:
    engine::Task Perform();
    void AnimationEvent(const std::string& eventName);
    void ShowParticles(std::string_view group);
    void SetDissolve(float part);
    void MakeWhole();
    engine::Animator& Moves() const { return Owner().Need<engine::Animator>(); }

    EAct act = EAct::None;
    engine::TaskHandle performance;
    engine::Tween forming;
};

}
