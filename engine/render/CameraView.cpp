#include "engine/render/CameraView.h"
#include "engine/base/Clock.h"

namespace engine {

DEFINE_FIELDS(CameraView, priority, blendSeconds)
DEFINE_DERIVED_FIELDS(VirtualCamera, CameraView, follow, lookAt, followOffset, lookOffset, lens, damping)
DEFINE_DERIVED_FIELDS(MixingCamera, CameraView, weights)
DEFINE_FIELDS(TargetGroup, targets)
REGISTER_COMPONENT(VirtualCamera)
REGISTER_COMPONENT(MixingCamera)
REGISTER_COMPONENT(TargetGroup)

static std::vector<CameraView*> views; // the active ones

CameraPose Lerp(const CameraPose& a, const CameraPose& b, float t) {
    return {Lerp(a.position, b.position, t), Quat::Slerp(a.rotation, b.rotation, t), Lerp(a.lens, b.lens, t)};
}

void CameraView::BringToTop() {
    static std::uint64_t highest = 0;
    highest++;
    place = highest;
}

void CameraView::OnEnable() {
    views.push_back(this);
    BringToTop();
}

void CameraView::OnDisable() { std::erase(views, this); }

CameraView* CameraView::Best() {
    CameraView* best = nullptr;
    for (CameraView* view : views) {
        const Object* parent = view->Owner().Parent();
        const bool isPartOfMixed = parent && parent->Get<MixingCamera>();
        if (isPartOfMixed) continue;
        if (!best || std::pair{view->priority, view->place} > std::pair{best->priority, best->place})
            best = view;
    }
    return best;
}

void VirtualCamera::OnEnable() {
    CameraView::OnEnable();
    frameOfUpdate = kNone;
}

CameraPose VirtualCamera::UpdatePose() {
    if (frameOfUpdate != Clock::FrameCount()) Follow();
    frameOfUpdate = Clock::FrameCount();
    return {Owner().Position(), Owner().Rotation(), lens};
}

void VirtualCamera::Follow() {
    Object& own = Owner();
    const bool isThereAtOnce = frameOfUpdate == kNone || damping <= 0;
    // The part of the way to its place that is still left after this frame.
    const float rest = isThereAtOnce ? 0 : std::exp(-3 * Clock::FrameDelta() / damping);
    if (follow) own.SetPosition(Lerp(follow->Position() + followOffset, own.Position(), rest));
    if (lookAt) {
        const Quat aim = Quat::LookRotation(lookAt->ToWorld(lookOffset) - own.Position());
        own.SetRotation(Quat::Slerp(aim, own.Rotation(), rest));
    }
}

CameraPose MixingCamera::UpdatePose() {
    CameraPose mean{Owner().Position(), Owner().Rotation()};
    float sum = 0;
    for (std::size_t i = 0; i < weights.size() && i < Owner().Children().size(); i++) {
        auto* view = Owner().Children()[i]->Get<CameraView>();
        if (!view || !view->Owner().IsActiveSelf() || weights[i] <= 0) continue;
        sum += weights[i];
        mean = Lerp(mean, view->UpdatePose(), weights[i] / sum);
    }
    return mean;
}

void TargetGroup::OnLateUpdate() {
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
