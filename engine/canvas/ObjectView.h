// Shows things of the 3D world inside the canvas. Each view has a stage of its own, far from all scenes: put
// objects on it, at its centre. The stage is switched off with the view, and not drawn while that is out of
// sight.
#pragma once
#include "engine/canvas/Graphic.h"

namespace engine {

class Camera;

// Shows the particles of its own object on the canvas; their lengths are canvas units.
class ParticleView final : public Graphic {
public:
    void OnAwake() override { touchable = false; }
    void Draw(Painter& painter) override;
    Rect DrawnArea() override;
};

class ObjectView final : public Graphic {
public:
    Object& Stage();                       // made on the first call
    Object* Show(std::string_view layout); // in place of what was there; null when it can't be built
    void Clear();

    float lens = 30;                  // vertical angle in degrees
    Vec3 eye{0, 0.1f, -0.6f}, target; // where it looks from, and to
    bool still = false;               // nothing moves: the picture is drawn for a moment, and kept

    static inline std::int64_t canvasPictures = 0; // the number of canvas frames so far

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnLateUpdate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDetach() override;
    void Draw(Painter& painter) override;

private:
    void FollowSize();
    void DrawAnew() { drawnFor = 0; }

    std::string shows; // the layout that it shows from the start
    Handle<Object> stage;
    Handle<Camera> camera;
    float drawnFor = 0;      // seconds
    std::int64_t seenIn = 0; // the last canvas frame in which it was visible
};

}
