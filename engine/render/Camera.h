// Draws what its object sees of the scenes, in each frame: on the screen, or into a texture for the canvas.
#pragma once
#include "engine/render/RenderTarget.h"
#include "engine/render/SceneRenderer.h"
#include "engine/scene/Component.h"

namespace engine {

class Camera : public Component {
public:
    float lens = 60; // vertical angle in degrees
    float nearPlane = 0.05f, farPlane = 60;
    int layers = -1; // those that it sees: a bit for each Object::layer
    int order = 0;   // cameras with a higher one draw later, over the others; read when it is switched on
    // Draws the hall behind the objects. Else they come over what is there: in a texture that is nothing.
    bool hall = true;
    Vec2 textureSize; // pixels; zero: it draws on the screen

    Viewpoint View() const;
    // The last one of a camera with a texture size; null before the first one, and without graphics.
    Texture* Picture() { return target ? &target->Picture() : nullptr; }
    // To keep it: the camera draws into another one from now on.
    std::unique_ptr<RenderTarget> HandOverPicture() { return std::move(target); }

    // Screen points are pixels from the lower left corner of its picture; z is the distance along the view.
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 ScreenToWorld(Vec3 screen) const;

    // Until somebody sets it, the quality follows from how long drawing takes.
    static const RenderQuality& Quality(); // needs graphics
    static void SetQuality(RenderQuality quality);
    static void DrawAll(); // each frame

    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()

private:
    void Draw(RenderTarget& picture);
    void DrawTexture();
    Vec2 PictureSize() const;
    std::unique_ptr<RenderTarget> target;
};

}
