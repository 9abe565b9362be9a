#include "engine/platform/Screen.h"

#include "engine/platform/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"

namespace engine::Screen {

namespace {
int width = 1080, height = 1920;
std::unique_ptr<RenderTarget> picture;
int pictureSamples = 0; // as asked for; it may have fewer
}

int Width() { return width; }
int Height() { return height; }

void SetSize(int newWidth, int newHeight) {
    const int wide = std::max(1, newWidth), high = std::max(1, newHeight);
    if (wide != width || high != height) Input::CancelAll(); // what is drawn there moves away
    width = wide;
    height = high;
}

RenderTarget* Picture() {
    if (!HasGraphics()) return nullptr;
    // Samples smooth the edges of masks on the canvas.
    const int samples = HasFastGraphics() ? Camera::Quality().samples : 0;
    if (picture && picture->Width() == width && picture->Height() == height && pictureSamples == samples)
        return picture.get();
    picture = std::make_unique<RenderTarget>(width, height, RenderTarget::Options{.samples = samples});
    pictureSamples = samples;
    return picture.get();
}

void Close() { picture.reset(); }

}
