#include "engine/render/CameraView.h"
#include "engine/base/Clock.h"

namespace engine {

DEFINE_FIELDS(CameraView, priority, blendSeconds)
DEFINE_DERIVED_FIELDS(VirtualCamera, CameraView, follow, lookAt, followOffset, lookOffset, lens, damping)
DEFINE_DERIVED_FIELDS(MixingCamera, CameraView, weights)
DEFINE_FIELDS(TargetGroup, targets, phase)
REGISTER_COMPONENT(VirtualCamera)
REGISTER_COMPONENT(MixingCamera)
REGISTER_COMPONENT(TargetGroup)

static std::vector<CameraView*> views;

CameraPose Lerp(const CameraPose& a, const CameraPose& b, float t) {
    return {Lerp(a.position, b.position, t), Quat::Slerp(a.rotation, b.rotation, t), Lerp(a.lens, b.lens, t)};
}

std::span<const char* const> NamesOf(FollowPhase) {
    static constexpr const char* kNames[] = {"frame", "physics", "late"};
    return kNames;
}

void CameraView::BringToTop() {
    static std::uint64_t last = 0;
    place = ++last;
}

void CameraView::OnEnable() {
    views.push_back(this);
    BringToTop();
}

void CameraView::OnDisable() { std::erase(views, this); }

CameraView* CameraView::Best() {
    CameraView* best = nullptr;
    for (CameraView* view : views) {
        Object* parent = view->Owner().Parent();
        if (parent && parent->Get<MixingCamera>()) continue; // a part of that view
        if (!best || std::pair{view->priority, view->place} > std::pair{best->priority, best->place})
            best = view;
    }
    return best;
}

void VirtualCamera::OnEnable() {
    CameraView::OnEnable();
    fresh = true;
}

CameraPose VirtualCamera::Pose() {
    Object& own = Owner();
    if (std::exchange(frame, Clock::FrameCount()) != Clock::FrameCount() || fresh) {
        float rest = fresh || damping <= 0 ? 0 : std::exp(-3 * Clock::FrameDelta() / damping);
        fresh = false;
        if (follow) own.SetPosition(Lerp(follow->Position() + followOffset, own.Position(), rest));
        if (lookAt) {
            Quat aim = Quat::LookRotation(lookAt->ToWorld(lookOffset) - own.Position());
            own.SetRotation(Quat::Slerp(aim, own.Rotation(), rest));
        }
    }
    return {own.Position(), own.Rotation(), lens};
}

CameraPose MixingCamera::Pose() {
    CameraPose mean{Owner().Position(), Owner().Rotation()};
    float sum = 0;
    for (std::size_t i = 0; i < weights.size() && i < Owner().Children().size(); i++) {
        auto* view = Owner().Children()[i]->Get<CameraView>();
        if (!view || !view->Owner().IsActiveSelf() || weights[i] <= 0) continue;
        sum += weights[i];
        mean = Lerp(mean, view->Pose(), weights[i] / sum);
    }
    return mean;
}

void TargetGroup::OnUpdate() {
    if (phase == FollowPhase::Frame) Follow();
}

void TargetGroup::OnLateUpdate() {
    if (phase != FollowPhase::Frame) Follow();
}

void TargetGroup::Follow() {
    Vec3 mean;
    float sum = 0;
    for (const Target& target : targets) {
        if (!target.object || target.weight <= 0) continue;
        sum += target.weight;
        mean = Lerp(mean, target.object->Position(), target.weight / sum);
    }
    if (sum > 0) Owner().SetPosition(mean);
}

}
