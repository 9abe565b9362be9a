#include "engine/render/CameraRig.h"
#include "engine/base/Clock.h"
#include "engine/render/Camera.h"

namespace engine {

DEFINE_FIELDS(CameraRig, blendSeconds, phase)
DEFINE_FIELDS(CameraImpulse, strength, seconds)
REGISTER_COMPONENT(CameraRig)
REGISTER_COMPONENT(CameraImpulse)

CameraPose CameraRig::Standing() const {
    const Camera* camera = Owner().Get<Camera>();
    return {Owner().Position() - shake, Owner().Rotation(), camera ? camera->lens : placed.lens};
}

void CameraRig::Stand(const CameraPose& pose) {
    placed = pose;
    shake = CameraImpulse::Current();
    Owner().SetPosition(pose.position + shake);
    Owner().SetRotation(pose.rotation);
    if (auto* camera = Owner().Get<Camera>()) camera->lens = pose.lens;
}

void CameraRig::DropBlendSource() {
    if (!IsBlending()) return;
    source.Reset();
    left = Standing();
    blendLength -= blended;
    blended = 0;
}

void CameraRig::OnUpdate() {
    if (phase == FollowPhase::Frame) Move();
}

void CameraRig::OnLateUpdate() {
    if (phase != FollowPhase::Frame) Move();
}

void CameraRig::Move() {
    CameraView* best = CameraView::Best();
    if (!best) return;
    if (shown != Handle(best)) {
        // Whoever has put the camera elsewhere by hand wants the blend to start there.
        CameraPose standing = Standing();
        bool moved = (standing.position - placed.position).Length() > 1e-4f || standing.lens != placed.lens;
        source = moved || IsBlending() ? Handle<CameraView>() : shown;
        left = standing;
        blended = 0;
        blendLength = !shown ? 0 : best->blendSeconds >= 0 ? best->blendSeconds : blendSeconds;
        shown = best;
    } else {
        blended += Clock::FrameDelta();
    }
    CameraPose pose = best->Pose();
    if (IsBlending()) {
        float t = blended / blendLength;
        pose = Lerp(source ? left = source->Pose() : left, pose, t * t * (3 - 2 * t));
    }
    Stand(pose);
}

namespace {
struct Shake {
    double start;
    float strength, seconds;
};
std::vector<Shake> shakes;
}

void CameraImpulse::Fire() { shakes.push_back({Clock::GameTime(), strength, seconds}); }

Vec3 CameraImpulse::Current() {
    Vec3 sum;
    std::erase_if(shakes, [](const Shake& s) { return Clock::GameTime() >= s.start + s.seconds; });
    for (const Shake& s : shakes) {
        float time = float(Clock::GameTime() - s.start), rest = 1 - time / s.seconds;
        sum += Vec3{std::sin(time * 71), std::sin(time * 93 + 1), std::sin(time * 57 + 2)} *
               (s.strength * rest * rest);
    }
    return sum;
}

}
