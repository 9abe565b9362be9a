// Moves the camera of its object through the best active view, with blends and shakes.
#pragma once
#include "engine/render/CameraView.h"

namespace engine {

class Camera;

class CameraRig : public Component {
public:
    static constexpr int kUpdateOrder = 20; // behind whatever its views follow
    float blendSeconds = 1;
    FollowPhase phase = FollowPhase::Late;

    bool IsBlending() const { return blended < blendLength; }
    void FinishBlend() { blended = blendLength; }
    // The view that is being left is forgotten: the blend goes on from where the camera stands.
    void DropBlendSource();

    void OnUpdate() override;
    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    void Move();
    CameraPose Standing() const;
    void Stand(const CameraPose& pose);

    Handle<CameraView> shown, source;
    CameraPose left;   // where the blend starts once there is no source
    CameraPose placed; // by the rig, before shaking
    Vec3 shake;
    float blended = 0, blendLength = 0;
};

// Shakes every rig's camera once for each call of Fire.
class CameraImpulse : public Component {
public:
    float strength = 0.03f; // metres
    float seconds = 0.5f;

    void Fire();
    static Vec3 Current(); // of all impulses together
    COMPONENT_FIELDS()
};

}
