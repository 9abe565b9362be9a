// Moves the camera of its object through the best active view, with blends and shakes. A blend begins with
// the movement that the camera had, whatever becomes of the view that it leaves.
#pragma once
#include "engine/render/CameraView.h"

namespace engine {

class Camera;

class CameraRig : public Component {
public:
    static constexpr int kUpdateOrder = 20; // after the objects that its views follow
    float blendSeconds = 1;
    FollowPhase phase = FollowPhase::Late;

    bool IsBlending() const { return blended < blendLength; }
    void FinishBlend();
    // For what else moves the camera in each frame, after the rig: blends then begin where it has put it.
    void AdoptPose();

    void OnUpdate() override;
    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    void Move();
    CameraPose Glide() const;
    CameraPose Standing() const;
    void Stand(const CameraPose& pose);

    struct Motion {
        CameraPose pose, before; // `step` seconds earlier
        float step = 0;
    };
    Handle<CameraView> shown;
    Motion placed;      // as it is seen, but without shaking
    Motion left;        // when the blend began
    bool jumps = false; // the next change of place is a cut, not a movement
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
