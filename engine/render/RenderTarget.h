// A picture to draw into: a window's frame, a camera's texture, an icon.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/render/ImageData.h"
#include "engine/render/Texture.h"

#include <cstdint>

namespace engine {

class RenderTarget {
public:
    struct Options {
        int samples = 0;      // for smooth edges
        bool light = false;   // folded light, where the card can; otherwise ordinary colours
        bool opaque = false;  // of light: half the memory, but no alpha and nothing above 1
        bool mipmaps = false; // made by Finish
        bool depth = true;    // depth and stencil
    };
    RenderTarget(int width, int height) : RenderTarget(width, height, Options{}) {}
    RenderTarget(int width, int height, Options options);
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    RenderTarget& operator=(const RenderTarget&) = delete;

    int Width() const { return texture.Width(); }
    int Height() const { return texture.Height(); }
    int Samples() const { return options.samples; }
    bool HoldsLight() const { return options.light; }

    void Begin(); // draws go here from now on
    void Clear(const Color& color);
    void ClearDepth(); // and the stencil, for another scene over this one
    void Finish();     // before the picture is used
    Texture& Picture() { return texture; }
    ImageData Read();
    void BindForReading(); // for the window

private:
    Options options;
    std::int64_t cardBytes = 0;
    std::uint32_t frame = 0, sampled = 0, buffers[2] = {};
    Texture texture;
};

}
