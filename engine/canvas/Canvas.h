// The root of an interface: a rectangle over the whole screen, scaled so that 1080 by 1920 units are always
// in sight. A wide screen makes it wider, a tall one higher: what has its place in the design goes into a
// centred 1080 column, backgrounds run to the edges.
#pragma once
#include "engine/canvas/RectTransform.h"

namespace engine {

class Batch;

class Canvas final : public Component {
public:
    static constexpr Vec2 kDesignSize{1080, 1920};
    static constexpr float kUnitsPerWorld = 192; // canvas units in one world unit

    COMPONENT_FIELDS()
    int order = 0; // higher ones lie on top; among equals the later one

    static Canvas& Main();                // for objects without a canvas; created on first use
    float Scale() const { return scale; } // pixels to a canvas unit
    Vec3 FromScreen(Vec2 pixels) const;   // the world position of a pixel, counted from the lower left
    Vec2 ToScreen(Vec3 worldPoint) const;

    // From the back to the front.
    static const std::vector<Canvas*>& All();
    static void Record(Batch& batch, Vec2 pixels); // draws all of them into a picture of that size
    // Something appears that would look torn without its pictures and letters: until they are there, for some
    // tenths of a second at most, the screen stays as it is.
    static void ShowWhole();

    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;
    void FollowScreen();

private:
    float scale = 1;
    Vec2 screen;
};

}
