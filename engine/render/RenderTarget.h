// A picture to draw into, for what isn't drawn on the screen at once: a window's frame, what a camera sees,
// an icon. Begin() or Clear(), draw, Finish(), and then use Picture(). It belongs to the window that was
// open. Whoever switches off writing of depths or colours, or cuts a part out, switches that back.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/render/ImageData.h"
#include "engine/render/Texture.h"

#include <cstdint>

namespace engine {

class RenderTarget {
public:
    struct Options {
        int samples = 0;      // for each pixel, for smooth edges; 0: edges stay rough
        bool light = false;   // holds light for ToneMap instead of colours for the screen, where the card can
        bool opaque = false;  // for light only: takes half the memory, but has no alpha and no value above 1
        bool mipmaps = false; // smaller versions too, made by Finish
        bool depth = true;    // has a depth and a stencil buffer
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

    void Begin(); // what is drawn from now on goes here
    void Clear(const Color& color);
    void ClearDepth(); // and the stencil; keeps the colours, so that another scene can be drawn over this one
    void Finish();     // call it after drawing, before the picture is used
    Texture& Picture() { return texture; }
    ImageData Read();      // copies it from the graphics card; throws Fault when it holds light
    void BindForReading(); // finishes it too; the window copies it to the screen then

private:
    void DeleteFrames();

    Options options; // as the card allows
    std::int64_t cardBytes = 0;
    // OpenGL's names, or 0. With samples, all is drawn into the sampled frame, and Finish copies it.
    std::uint32_t frame = 0, sampledFrame = 0;
    std::uint32_t sampledColors = 0, depth = 0;
    Texture texture; // which deletes its own name
};

}
