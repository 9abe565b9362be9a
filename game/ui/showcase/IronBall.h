// On the model of a ball with a show of its own: it forms out of embers, glows, and bursts into sparks. Its
// particles are in the groups "start", "idle" and "end".
#pragma once
#include "engine/animation/Animator.h"
#include "engine/scene/Task.h"

namespace game {

class IronBall final : public engine::Component {
public:
    void MakeStart();
    void MakeIdle();
    void MakeEnd();
    engine::Task Perform(); // start and end, again and again

    void OnAwake() override;

private:
    void ShowParticles(std::string_view group);
    void SetDissolve(float part);
    engine::Animator& Moves() const { return Owner().Need<engine::Animator>(); }
};

}
