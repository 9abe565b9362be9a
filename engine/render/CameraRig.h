// Moves the camera of its object: it stands where the best active CameraView says. When another view becomes
// the best, the camera glides there: its former movement runs out while it blends into that of the new view.
#pragma once
#include "engine/render/CameraView.h"

namespace engine {

class Camera;

class CameraRig : public Component {
public:
    static constexpr int kUpdateOrder = 20; // after the objects that its views follow
    float blendSeconds = 1;                 // from view to view, unless the new one has its own

    bool IsBlending() const { return secondsBlended < secondsToBlend; }
    void FinishBlend(); // with a cut to the new view
    // For what else moves the camera in each frame, after the rig: blends then begin where it has put it.
    void AdoptPose();

    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    struct Movement {
        CameraPose pose, before; // at its last moment, and `seconds` earlier
        float seconds = 0;
    };
    void BeginBlend(CameraView& view);
    CameraPose PoseOfFormer() const;
    CameraPose CurrentPose() const;
    void PlaceCamera(const CameraPose& pose);

    Handle<CameraView> shown; // empty before the first one, and when it is destroyed: the next one is cut to
    Movement movement;        // as it is seen, but without shaking
    Movement former;          // as it was when the blend began, which leaves it
    bool isCut = false;       // the next change of place is no movement
    Vec3 shake;               // what shaking has added to the camera's place
    float secondsBlended = 0, secondsToBlend = 0;
};

// Shakes every rig's camera once for each call of Fire.
class CameraImpulse : public Component {
public:
    void Fire();
    static Vec3 Current(); // how far all of them together move cameras now
};

}
