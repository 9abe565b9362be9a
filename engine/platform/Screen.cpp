#include "engine/platform/Screen.h"

#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"

namespace engine::Screen {

namespace {
int width = 1080, height = 1920;
std::unique_ptr<RenderTarget> picture;
}

int Width() { return width; }
int Height() { return height; }

void SetSize(int newWidth, int newHeight) {
    width = std::max(1, newWidth);
    height = std::max(1, newHeight);
}

RenderTarget* Picture() {
    if (!HasGraphics()) return nullptr;
    if (!picture || picture->Width() != width || picture->Height() != height)
        // Samples smooth the edges of masks on the canvas.
        picture = std::make_unique<RenderTarget>(width, height,
                                                 RenderTarget::Options{.samples = HasFastGraphics() ? 4 : 0});
    return picture.get();
}

void Close() { picture.reset(); }

}
