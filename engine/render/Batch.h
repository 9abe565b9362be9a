// Textured quads with one shader: canvas, text, particles and ribbons. Recording needs no graphics; a frame's
// quads go to the card in one buffer, and only a change of texture, clip, mask or space starts a new call.
#pragma once
#include "engine/math/Vectors.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

class RenderTarget;
class Texture;

constexpr std::uint32_t PackColor(const Color& c) {
    auto byte = [](float v) { return std::uint32_t(std::clamp(v, 0.f, 1.f) * 255.f + 0.5f); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

struct BatchVertex {
    enum Kind : std::uint8_t {
        Solid,   // colour alone
        Picture, // premultiplied texture times colour
        Glyph,   // distance field: 0.5 is the outline, more is inside
        Second   // as Picture, from the other texture of its call
    };
    static constexpr float kNoShine = 100;

    Vec3 position;
    Vec2 uv;
    std::uint32_t color = 0xffffffff; // PackColor, not premultiplied
    Kind kind = Solid;                // set by Batch::Quads
    std::uint8_t tone = 0;            // 0 as it is .. 255 grey
    // Glyph: moves the edge outwards, 127 to the end of the field. Outlined text is the same glyphs first in
    // the outline's colour with `edge` set, then plain; a shadow comes before both.
    std::int8_t edge = 0;
    std::uint8_t glow = 0;  // 255 adds light instead of covering
    float shine = kNoShine; // the bright band lies where the interpolated value is within -1..1
};

class Batch {
public:
    Batch() = default;
    ~Batch();
    Batch(const Batch&) = delete;
    Batch& operator=(const Batch&) = delete;

    // Room for `count` quads of four vertices, each in order around the quad; a triangle repeats its last
    // corner. `kind` is filled in. Valid until the next call. Two pictures and one glyph texture may
    // alternate freely.
    BatchVertex* Quads(int count); // Solid
    BatchVertex* Quads(Texture& texture, int count, BatchVertex::Kind kind = BatchVertex::Picture);
    void Quad(Texture* texture, const Rect& place, const Rect& uv, const Color& color);

    // From vertex positions to clip space (x right, y up, -1..1). Canvas and world bring their own.
    void SetSpace(const Matrix& toClip, bool depthTest = false);
    // In pixels of the target from its top left corner; none draws everywhere.
    void SetClip(const std::optional<Rect>& pixels);
    // Quads between BeginMask and UseMask aren't seen; what follows shows only where they cover, until
    // EndMask. Masks nest.
    void BeginMask();
    void UseMask();
    void EndMask();

    std::size_t CallCount() const { return calls.size(); }
    std::size_t QuadCount() const { return vertices.size() / 4; }
    // Draws everything into the target and starts anew, with no clip, mask or space. Nothing happens without
    // graphics.
    void Draw(RenderTarget& target);
    void Clear();

private:
    enum class Stencil : std::uint8_t { Test, Raise, Lower };
    struct Call {
        std::uint32_t firstQuad = 0, quads = 0;
        Texture* picture = nullptr;
        Texture* second = nullptr;
        Texture* glyphs = nullptr;
        std::uint16_t space = 0, clip = 0; // clip 0 is none
        std::uint8_t mask = 0;             // nesting depth
        Stencil stencil = Stencil::Test;
    };
    struct Space {
        Matrix toClip;
        bool depthTest;
    };
    struct Mask {
        std::size_t firstCall, endCall;
    };

    BatchVertex* Append(Texture* texture, int count, BatchVertex::Kind kind);
    void NextCall();
    static float Sharper(const Space& space, const RenderTarget& target);
    void Upload();
    static float SetStencil(Stencil stencil, int mask, bool samples); // tells the least alpha to draw

    std::vector<BatchVertex> vertices;
    std::vector<Call> calls;
    std::vector<Space> spaces;
    std::vector<Rect> clips;
    std::vector<Mask> masks;
    bool fresh = true; // the next quads need a call of their own
    Call state;
    std::uint32_t vertexArray = 0, vertexBuffer = 0;
};

}
