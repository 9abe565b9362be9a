// On the model of a ball with a show of its own: it forms out of embers, glows, and bursts into sparks. Its
// particles are in the groups "start", "idle" and "end".
#pragma once
#include "engine/animation/Animator.h"
#include "engine/scene/Task.h"
#include "engine/tween/Tween.h"

namespace game {

class IronBall final : public engine::Component {
public:
    void MakeStart();
    void MakeIdle();
    void MakeEnd();
    engine::Task Perform(); // start and end, again and again
    // Fades the ball in, in `time` seconds.
    void Show(float time, std::function<void()> endShow = {});
    void Dissolve(); // hides it at once

    bool isLoop = false; // glowing begins anew each time its animation has come there

    void OnAwake() override;

private:
    void AnimationEvent(const std::string& eventName);
    void ShowParticles(std::string_view group);
    void SetDissolve(float part);
    engine::Animator& Moves() const { return Owner().Need<engine::Animator>(); }

    engine::Tween forming;
};

}
