// The root of an interface: a rectangle over the whole screen, scaled so that the 1080 by 1920 units of the
// design are always in sight. A wide screen makes it wider, a tall one higher: what has its place in the
// design goes into a centred column of 1080 units, and backgrounds run to the edges.
#pragma once
#include "engine/canvas/RectTransform.h"

namespace engine {

class Batch;

class Canvas final : public Component {
public:
    static constexpr Vec2 kDesignSize{1080, 1920};
    static constexpr float kUnitsPerWorld = 192; // canvas units in one world unit

    COMPONENT_FIELDS()
    int order = 0; // canvases with a higher one lie on top; among equals, those that were enabled later

    static Canvas& Main();                // for objects that need any; made on the first call
    float Scale() const { return scale; } // pixels to a canvas unit
    Vec3 FromScreen(Vec2 pixels) const;   // the world position of a pixel, counted from the lower left
    Vec2 ToScreen(Vec3 worldPoint) const;

    static const std::vector<Canvas*>& All(); // the active ones, from the back to the front
    // Adds what all of them show, for a picture of that size. Stands in CanvasDrawing.cpp.
    static void Record(Batch& batch, Vec2 pixels);
    // Call it when something appears that would look torn without its pictures and letters. Until they are
    // there, for some tenths of a second at most, the screen stays as it is.
    static void ShowWhole();

    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;
    void FollowScreen(); // takes on its size

private:
    float scale = 1;
    Vec2 screen; // its size in pixels, as of the last FollowScreen
};

}
