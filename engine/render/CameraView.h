// Where a camera could stand. A CameraRig shows the best of the active views and blends when that changes.
#pragma once
#include "engine/scene/Object.h"

namespace engine {

struct CameraPose {
    Vec3 position;
    Quat rotation;
    float lens = 60;
};
CameraPose Lerp(const CameraPose& a, const CameraPose& b, float t);

// When things that follow others catch up. Bodies move before all updates, so that Physics needs no step of
// its own: it comes after them, with Late.
enum class FollowPhase { Frame, Physics, Late };
std::span<const char* const> NamesOf(FollowPhase);

class CameraView : public Component {
public:
    int priority = 10;
    float blendSeconds = -1; // for blends to this view; negative: as the rig says

    void BringToTop(); // among views of the same priority
    void Activate() {  // shows it, unless one of a higher priority is active
        Owner().SetActive(true);
        BringToTop();
    }
    virtual CameraPose Pose() = 0;

    static CameraView* Best(); // the active one with the highest priority, among equals the last on top
    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()

private:
    std::uint64_t place = 0;
};

// Stands at an offset from what it follows and looks at something. Without a target its object's own place or
// rotation counts.
class VirtualCamera : public CameraView {
public:
    Handle<Object> follow, lookAt;
    Vec3 followOffset, lookOffset; // along the world's axes; the second in those of the target
    float lens = 60;
    float damping = 0; // seconds to cover most of the distance to the target

    CameraPose Pose() override;
    void OnEnable() override;
    COMPONENT_FIELDS()

private:
    bool fresh = true; // has just been switched on: no damping
    std::int64_t frame = -1;
};

// A mean of the views on its object's children, by weights of any sum.
class MixingCamera : public CameraView {
public:
    std::vector<float> weights;
    CameraPose Pose() override;
    COMPONENT_FIELDS()
};

// Keeps its object at the weighted middle of its targets; those that are gone don't count.
class TargetGroup : public Component {
public:
    static constexpr int kUpdateOrder = 10;
    struct Target {
        Handle<Object> object;
        float weight = 1;
        FIELDS(object, weight)
    };
    std::vector<Target> targets;
    FollowPhase phase = FollowPhase::Late;

    void OnUpdate() override;
    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    void Follow();
};

}
