#include "game/ui/showcase/IronBall.h"

#include "engine/render/MeshView.h"
#include "engine/tween/Tween.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(IronBall)

namespace {
constexpr float kFormSeconds = 1;
constexpr double kShowSeconds = 5, kPause = 2;
}

void IronBall::OnAwake() { ShowParticles({}); }

void IronBall::MakeStart() {
    Moves().Play("show");
    ShowParticles("start");
    Tween::Number(*this, 1, 0, kFormSeconds, [this](float part) { SetDissolve(part); });
}
void IronBall::MakeIdle() {
    Moves().Play("idle");
    ShowParticles("idle");
    SetDissolve(0);
}
void IronBall::MakeEnd() {
    Moves().SetTrigger("end");
    ShowParticles("end");
}

Task IronBall::Perform() {
    while (true) {
        MakeStart();
        co_await Seconds(kShowSeconds);
        MakeEnd();
        co_await Seconds(kPause);
    }
}

void IronBall::ShowParticles(std::string_view group) {
    for (const char* name : {"start", "idle", "end"})
        if (Object* particles = Owner().Find(name)) particles->SetActive(name == group);
}

void IronBall::SetDissolve(float part) {
    if (auto* mesh = Owner().GetInChildren<MeshView>(true)) mesh->OwnMaterial().dissolve = part;
}

}
