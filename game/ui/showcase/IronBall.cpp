#include "game/ui/showcase/IronBall.h"

#include "engine/render/MeshView.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(IronBall)

namespace {
constexpr float kFormSeconds = 1;
constexpr double kShowSeconds = 5, kPause = 2;
}

void IronBall::OnAwake() {
    ShowParticles({});
    Moves().happened.Connect(this, &IronBall::AnimationEvent);
}

void IronBall::OnEnable() {
    if (act == EAct::Perform) performance = StartTask(*this, Perform());
    if (act == EAct::Glow) MakeIdle();
    if (act == EAct::Burst) MakeEnd();
}

void IronBall::Act(EAct newAct) {
    if (std::exchange(act, newAct) == newAct || !IsActive()) return;
    performance.Stop();
    OnEnable();
}

void IronBall::AnimationEvent(const std::string& eventName) {
    if (eventName == "start") MakeStart();
    if (eventName == "idle") isLoop ? MakeIdle() : ShowParticles("idle");
    if (eventName == "end") MakeEnd();
}

void IronBall::MakeStart() {
    Moves().Play("show");
    ShowParticles("start");
    Show(kFormSeconds);
}
void IronBall::MakeIdle() {
    Moves().Play("idle");
    ShowParticles("idle");
    MakeWhole();
}
void IronBall::MakeEnd() {
    Moves().SetTrigger("end");
    ShowParticles("end");
    MakeWhole();
}
void IronBall::MakeWhole() {
    forming.Kill();
    SetDissolve(0);
}

Task IronBall::Perform() {
    while (true) {
        MakeStart();
        co_await Seconds(kShowSeconds);
        MakeEnd();
        co_await Seconds(kPause);
    }
}

void IronBall::Show(float time, std::function<void()> endShow) {
    Dissolve();
    forming = Tween::Number(*this, 1, 0, time, [this](float part) { SetDissolve(part); });
    forming.SetEase(Ease::Linear).OnComplete(std::move(endShow));
}
void IronBall::Dissolve() {
    forming.Kill();
    SetDissolve(1);
}

void IronBall::ShowParticles(std::string_view group) {
    for (const char* name : {"start", "idle", "end"})
        if (Object* particles = Owner().Find(name)) particles->SetActive(name == group);
}

void IronBall::SetDissolve(float part) {
    if (auto* mesh = Owner().GetInChildren<MeshView>(true)) mesh->OwnMaterial().dissolve = part;
}

}
