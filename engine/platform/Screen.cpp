#include "engine/platform/Screen.h"

#include "engine/platform/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"

namespace engine::Screen {

namespace {
int width = 1080, height = 1920;
std::unique_ptr<RenderTarget> picture;
int pictureSamples = 0;
}

int Width() { return width; }
int Height() { return height; }

void SetSize(int newWidth, int newHeight) {
    if (newWidth != width || newHeight != height) Input::CancelAll(); // what is drawn there moves away
    width = std::max(1, newWidth);
    height = std::max(1, newHeight);
}

RenderTarget* Picture() {
    if (!HasGraphics()) return nullptr;
    // Samples smooth the edges of masks on the canvas.
    const int samples = HasFastGraphics() ? Camera::Quality().samples : 0;
    const bool isCurrent =
        picture && picture->Width() == width && picture->Height() == height && pictureSamples == samples;
    if (!isCurrent) {
        picture = std::make_unique<RenderTarget>(width, height, RenderTarget::Options{.samples = samples});
        pictureSamples = samples;
    }
    return picture.get();
}

void Close() { picture.reset(); }

}
