// Places where a camera could stand. A CameraRig shows the best of the active ones, and blends between them.
#pragma once
#include "engine/scene/Object.h"

namespace engine {

struct CameraPose {
    Vec3 position;
    Quat rotation;
    float lens = 60; // vertical angle in degrees
};
CameraPose Lerp(const CameraPose& a, const CameraPose& b, float t);

class CameraView : public Component {
public:
    int priority = 10;
    float blendSeconds = -1; // for blends to this view; negative: as the rig says

    // Shows it, unless one of a higher priority is active.
    void Activate() {
        Owner().SetActive(true);
        BringToTop();
    }
    void BringToTop(); // among views of the same priority
    // Moves it along with what it follows, and tells where a camera stands there.
    virtual CameraPose UpdatePose() = 0;

    // The active one with the highest priority; among equals, the one on top. Null if there is none.
    static CameraView* Best();
    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()

private:
    std::uint64_t place = 0; // higher ones are on top
};

// Stands at an offset from one object, and looks at another. Without these it does as its own object.
class VirtualCamera : public CameraView {
public:
    Handle<Object> follow, lookAt;
    Vec3 followOffset; // along the world's axes
    Vec3 lookOffset;   // along those of what it looks at
    float lens = 60;
    float damping = 0; // seconds to cover most of the distance to what it follows; 0: it is always there

    CameraPose UpdatePose() override;
    void OnEnable() override;
    COMPONENT_FIELDS()

private:
    static constexpr std::int64_t kNone = -1;
    void Follow();
    // The last frame in which it followed: only once in each, though several may ask for its pose. None since
    // it was switched on: then it begins at its place.
    std::int64_t frameOfUpdate = kNone;
};

// A mean of the views on its object's children, by weights of any sum.
class MixingCamera : public CameraView {
public:
    std::vector<float> weights; // in the order of the children
    CameraPose UpdatePose() override;
    COMPONENT_FIELDS()
};

// Keeps its object at the weighted middle of its targets that still exist, so that a view can follow them.
class TargetGroup : public Component {
public:
    static constexpr int kUpdateOrder = 10; // before the views
    struct Target {
        Handle<Object> object;
        float weight = 1;
        FIELDS(object, weight)
    };
    std::vector<Target> targets;

    void OnLateUpdate() override;
    COMPONENT_FIELDS()
};

}
