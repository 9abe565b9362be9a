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
    return {Owner().Position() - shake, Owner().Rotation(), camera ? camera->lens : placed.pose.lens};
}

void CameraRig::Stand(const CameraPose& pose) {
    placed = {pose, std::exchange(jumps, false) ? pose : placed.pose, Clock::FrameDelta()};
    shake = CameraImpulse::Current();
    Owner().SetPosition(pose.position + shake);
    Owner().SetRotation(pose.rotation);
    if (auto* camera = Owner().Get<Camera>()) camera->lens = pose.lens;
}

void CameraRig::FinishBlend() {
    jumps |= IsBlending();
    blended = blendLength;
}

void CameraRig::AdoptPose() { placed.pose = Standing(); }

void CameraRig::OnUpdate() {
    if (phase == FollowPhase::Frame) Move();
}

void CameraRig::OnLateUpdate() {
    if (phase != FollowPhase::Frame) Move();
}

// Where the movement before the blend would have come to rest by now.
CameraPose CameraRig::Glide() const {
    constexpr float kSeconds = 0.3f; // until it rests
    if (left.step <= 0) return left.pose;
    const float rest = 1 - Clamp01((blended + left.step) / kSeconds);
    return Lerp(left.before, left.pose, 1 + kSeconds / 3 * (1 - rest * rest * rest) / left.step);
}

void CameraRig::Move() {
    CameraView* best = CameraView::Best();
    if (!best) return;
    if (shown != Handle(best)) {
        left = placed;
        // Whoever has put the camera elsewhere by hand wants the blend to start there.
        const CameraPose standing = Standing();
        if ((standing.position - placed.pose.position).Length() > 1e-4f || standing.lens != placed.pose.lens)
            left = {standing, standing};
        blended = 0;
        blendLength = !shown ? 0 : best->blendSeconds >= 0 ? best->blendSeconds : blendSeconds;
        jumps |= blendLength == 0;
        shown = best;
    } else {
        blended += Clock::FrameDelta();
    }
    CameraPose pose = best->Pose();
    if (IsBlending()) {
        const float t = blended / blendLength;
        pose = Lerp(Glide(), pose, t * t * (3 - 2 * t));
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
