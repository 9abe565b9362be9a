// Windows of the canvas into the 3D world.
#pragma once
#include "engine/canvas/Graphic.h"

namespace engine {

class Camera;

// Shows 3D objects inside the canvas, such as a lane on a card of the lobby. They stand on a stage of the
// view's own, which is far from all scenes and has a camera and lights. Nothing there runs while the view is
// off, and nothing is drawn while it is out of sight.
class ObjectView final : public Graphic {
public:
    // Builds the layout in the middle of the stage, in place of what was there. Null when it can't be built.
    Object* Show(std::string_view layout);

    float lens = 30;                  // the camera's vertical angle in degrees
    Vec3 eye{0, 0.1f, -0.6f}, target; // where the camera stands, and the point that it looks at
    // Set it when nothing on the stage moves: then the picture is drawn for a moment only, and kept until
    // Show is called or the size changes.
    bool still = false;

    // The canvas calls it before it draws a frame. Views that it then doesn't draw are out of sight.
    static void BeginCanvasFrame() { canvasFrame++; }

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnEnable() override;
    void OnLateUpdate() override;
    void Draw(Painter& painter) override;
    void OnDisable() override;
    void OnDetach() override;

private:
    void MakeStage();
    void ClearStage();
    void UpdateCamera();
    bool IsInSight() const;

    std::string shows;      // the layout to begin with, if any
    Handle<Object> stage;   // made by the first Show
    Handle<Camera> camera;  // on the stage, and there as long as it is
    float secondsDrawn = 0; // since the picture last changed; counted when `still`

    static inline std::int64_t canvasFrame = 0; // the number of the latest
    std::int64_t lastFrameInSight = 0;
};

// Shows the particles of its own object on the canvas. Their lengths are canvas units.
class ParticleView final : public Graphic {
public:
    void OnAwake() override { touchable = false; }
    void Draw(Painter& painter) override;
    Rect DrawnArea() override;
};

}
