#include "engine/render/CameraRig.h"
#include "engine/base/Clock.h"
#include "engine/render/Camera.h"

namespace engine {

DEFINE_FIELDS(CameraRig, blendSeconds)
REGISTER_COMPONENT(CameraRig)
REGISTER_COMPONENT(CameraImpulse)

void CameraRig::OnLateUpdate() {
    CameraView* best = CameraView::Best();
    if (!best) return;
    if (shown != Handle(best))
        BeginBlend(*best);
    else
        secondsBlended += Clock::FrameDelta();
    CameraPose pose = best->UpdatePose();
    if (IsBlending()) {
        const float part = secondsBlended / secondsToBlend;
        pose = Lerp(PoseOfFormer(), pose, part * part * (3 - 2 * part));
    }
    PlaceCamera(pose);
}

void CameraRig::BeginBlend(CameraView& view) {
    former = movement;
    // Whoever has put the camera elsewhere by hand wants the blend to start there.
    const CameraPose current = CurrentPose();
    const bool isElsewhere = (current.position - movement.pose.position).Length() > 1e-4f;
    if (isElsewhere || current.lens != movement.pose.lens) former = {current, current};
    secondsBlended = 0;
    secondsToBlend = view.blendSeconds >= 0 ? view.blendSeconds : blendSeconds;
    if (!shown) secondsToBlend = 0; // there is nothing to leave
    if (secondsToBlend == 0) isCut = true;
    shown = view;
}

// Where the former movement would be by now, as it comes to rest: its speed falls with the square of the time
// that is left, of which `former.seconds` were over when the blend began.
CameraPose CameraRig::PoseOfFormer() const {
    constexpr float kSecondsToRest = 0.3f;
    if (former.seconds <= 0) return former.pose;
    const float rest = 1 - Clamp01((secondsBlended + former.seconds) / kSecondsToRest);
    // The integral of that speed, in steps as long as the last one.
    const float steps = kSecondsToRest / 3 * (1 - rest * rest * rest) / former.seconds;
    return Lerp(former.before, former.pose, 1 + steps); // far beyond its second pose
}

void CameraRig::FinishBlend() {
    if (IsBlending()) isCut = true;
    secondsBlended = secondsToBlend;
}

CameraPose CameraRig::CurrentPose() const {
    const Camera* camera = Owner().Get<Camera>();
    return {Owner().Position() - shake, Owner().Rotation(), camera ? camera->lens : movement.pose.lens};
}

void CameraRig::PlaceCamera(const CameraPose& pose) {
    movement = {pose, isCut ? pose : movement.pose, Clock::FrameDelta()};
    isCut = false;
    shake = CameraImpulse::Current();
    Owner().SetPosition(pose.position + shake);
    Owner().SetRotation(pose.rotation);
    if (auto* camera = Owner().Get<Camera>()) camera->lens = pose.lens;
}

void CameraRig::AdoptPose() { movement.pose = CurrentPose(); }

// ---- shakes

static std::vector<double> shakes; // when each began, by Clock::GameTime

void CameraImpulse::Fire() { shakes.push_back(Clock::GameTime()); }

Vec3 CameraImpulse::Current() {
    constexpr float kMetres = 0.03f, kSeconds = 0.5f;
    std::erase_if(shakes, [](double start) { return Clock::GameTime() >= start + kSeconds; });
    Vec3 sum;
    for (double start : shakes) {
        const float time = float(Clock::GameTime() - start), rest = 1 - time / kSeconds;
        sum += Vec3{std::sin(time * 71), std::sin(time * 93 + 1), std::sin(time * 57 + 2)} *
               (kMetres * rest * rest);
    }
    return sum;
}

}
