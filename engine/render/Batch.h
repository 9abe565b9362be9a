// Collects the textured quads of a frame, and draws them together: the canvas with its texts, particles and
// ribbons. Collecting needs no graphics. All quads go to the card in one buffer and use one shader; only
// another texture, clip, mask or space needs a draw call of its own. BatchDrawing.cpp makes these calls.
#pragma once
#include "engine/math/Vectors.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

class RenderTarget;
class Texture;

constexpr std::uint32_t PackColor(const Color& c) {
    const auto byte = [](float v) { return std::uint32_t(std::clamp(v, 0.f, 1.f) * 255.f + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

struct BatchVertex {
    enum Kind : std::uint8_t {
        Solid,   // colour alone
        Picture, // premultiplied texture times colour
        Glyph,   // distance field: 0.5 is the outline, more is inside
        Second   // as Picture, from the second picture of its draw call
    };
    static constexpr float kNoShine = 100;

    Vec3 position;
    Vec2 uv;
    std::uint32_t color = 0xffffffff; // PackColor, not premultiplied
    Kind kind = Solid;                // set by Batch::Quads
    std::uint8_t tone = 0;            // from 0, as it is, to 255, grey
    // For glyphs: moves their edge outwards, 127 to the end of the field. Outlined text is the same glyphs
    // twice: first in the outline's colour with `edge` set, then plain. A shadow comes before both.
    std::int8_t edge = 0;
    std::uint8_t glow = 0;  // 255 adds light instead of covering
    float shine = kNoShine; // a bright band lies where the value between the corners is within -1..1
};

class Batch {
public:
    Batch() = default;
    ~Batch();
    Batch(const Batch&) = delete;
    Batch& operator=(const Batch&) = delete;

    // Adds `count` quads, and gives their vertices to fill in, but for `kind`: four for each quad, in order
    // around it; a triangle repeats its last corner. They can be written until the next call. The texture
    // must live until Draw; without one they are Solid. Two pictures and one texture of glyphs may alternate
    // within a draw call.
    BatchVertex* Quads(Texture* texture, int count, BatchVertex::Kind kind = BatchVertex::Picture);

    // For the quads that follow: the way from their positions to clip space (x right, y up, -1..1), and
    // whether they disappear behind what the target's depth buffer holds. The first also serves those before.
    void SetSpace(const Matrix& toClip, bool depthTest = false);
    // What follows is seen only there: in pixels from the target's top left corner. Nothing: everywhere.
    void SetClip(const std::optional<Rect>& pixels);
    // Quads between BeginMask and UseMask make a shape, and aren't seen themselves. What follows is seen only
    // where they cover, until EndMask. Masks nest.
    void BeginMask();
    void UseMask();
    void EndMask();

    std::size_t CallCount() const { return calls.size(); }
    std::size_t QuadCount() const { return vertices.size() / 4; }
    // Draws everything into the target, if there are graphics, and starts anew: with no clip, mask or space.
    void Draw(RenderTarget& target);
    void Clear();

private:
    // Masks live in the target's stencil buffer, which counts for each pixel how many shapes cover it.
    enum class Stencil : std::uint8_t {
        Test,  // ordinary quads: seen where all masks around them cover
        Raise, // those of a mask's shape: count one up
        Lower, // the same again, when the mask ends
    };
    struct Call {
        std::uint32_t firstQuad = 0, quads = 0;
        Texture* picture = nullptr;
        Texture* second = nullptr;
        Texture* glyphs = nullptr;
        std::uint16_t space = 0; // index; pictures have a few of these, and some hundred clips at most
        std::uint16_t clip = 0;  // index + 1; 0 is none
        std::uint8_t mask = 0;   // how many masks are around it
        Stencil stencil = Stencil::Test;
    };
    struct Space {
        Matrix toClip;
        bool depthTest;
    };
    struct Mask {
        std::size_t firstCall, endCall; // of its shape
    };
    class Drawing;

    void BeginCall();
    void Upload();

    std::vector<BatchVertex> vertices;
    std::vector<Call> calls;
    std::vector<Space> spaces;
    std::vector<Rect> clips;
    std::vector<Mask> masks;                         // that have begun and not ended
    Call state;                                      // what the next call has: space, clip, mask and stencil
    bool needsNewCall = true;                        // since one of these has changed
    std::uint32_t vertexArray = 0, vertexBuffer = 0; // OpenGL's names, or 0
};

}
