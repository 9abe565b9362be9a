// What graphics draw with: the batch that takes their quads, the place of the object being drawn, and what
// the groups above it do to its colours. CanvasDrawing.cpp sets all of it before each Graphic::Draw.
#pragma once
#include "engine/render/Batch.h"

namespace engine {

class Painter {
public:
    explicit Painter(Batch& batch) : batch(batch) {}

    Batch& batch;
    // Where the object's own origin lies in the world, and its axes there: one unit to the right, and one up.
    Vec2 origin, right{1, 0}, up{0, 1};
    float alpha = 1;
    float brightness = 1;            // above 1 the object is drawn again, as added light
    std::uint8_t tone = 0, glow = 0; // see BatchVertex

    Vec3 At(Vec2 local) const {
        return {origin.x + right.x * local.x + up.x * local.y, origin.y + right.y * local.x + up.y * local.y,
                0};
    }
    // The colour as it is drawn; see BatchVertex.
    std::uint32_t Pack(const Color& color) const {
        const float light = std::min(brightness, 1.f);
        return PackColor({color.r * light, color.g * light, color.b * light, color.a * alpha});
    }
    void Set(BatchVertex& vertex, Vec2 local, Vec2 uv, std::uint32_t color) const {
        vertex.position = At(local);
        vertex.uv = uv;
        vertex.color = color;
        vertex.tone = tone;
        vertex.glow = glow;
    }
    // Without a texture it is a plain area. `uv`: the part of the texture, from its top left corner.
    void Quad(Texture* texture, const Rect& place, const Rect& uv, const Color& color) const {
        BatchVertex* vertex = batch.Quads(texture, 1);
        const std::uint32_t packed = Pack(color);
        const Vec2 a = place.Min(), b = place.Max(), uvA = uv.Min(), uvB = uv.Max();
        Set(vertex[0], a, {uvA.x, uvB.y}, packed);
        Set(vertex[1], {a.x, b.y}, uvA, packed);
        Set(vertex[2], b, {uvB.x, uvA.y}, packed);
        Set(vertex[3], {b.x, a.y}, uvB, packed);
    }
};

}
