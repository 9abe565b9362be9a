#include "game/ui/showcase/IronBall.h"

#include "engine/render/MeshView.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(IronBall)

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
    const bool isNew = newAct != act;
    act = newAct;
    if (!isNew || !IsActive()) return;
    performance.Stop();
    OnEnable();
}

void IronBall::AnimationEvent(const std::string& eventName) {
    if (eventName == "start") MakeStart();
    if (eventName == "idle" && isLoop) MakeIdle();
    if (eventName == "idle" && !isLoop) ShowParticles("idle");
    if (eventName == "end") MakeEnd();
}

void IronBall::MakeStart() {
    constexpr float kFormSeconds = 1;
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
    constexpr double kShowSeconds = 5, kPause = 2;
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
