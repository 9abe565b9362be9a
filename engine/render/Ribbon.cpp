#include "engine/render/Ribbon.h"
#include "engine/render/Batch.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"

namespace engine {

// The colour at a point. `along`: metres from the start; `part`: of all points, how many lie before it.
static Color ColorAt(const RibbonLook& look, float along, float length, float part) {
    // Seen by eyes, light that fades evenly is gone too early.
    Color color = Lerp(look.startColor, look.endColor, part * (2 - part));
    if (along < look.fadeIn) color.a *= along / look.fadeIn;
    if (length - along < look.fadeOut) color.a *= std::max(length - along, 0.f) / look.fadeOut;
    return color;
}

// A band has a quad for each stretch between two points. Both quads at a point share its edge: two vertices,
// across the band's way. Points in the same place have no way between them, and leave it thin.
void DrawRibbon(Batch& quads, const Material& material, std::span<const Vec3> points, const RibbonLook& look,
                Vec3 eye) {
    if (points.size() < 2) return;
    const int count = int(points.size()) - 1; // of the stretches
    Texture* texture = material.texture.get();
    BatchVertex* corners = quads.Quads(texture, count); // 0 and 3 of a quad begin its stretch, 1 and 2 end it
    const BatchVertex blank = *corners;                 // with the kind that `texture` has got
    const float width = std::max((look.startWidth + look.endWidth) / 2, 1e-4f);
    const float repeatsPerMetre =
        texture ? material.textureScale.x * float(texture->Height()) / (width * float(texture->Width())) : 0;
    float length = 0;
    for (int i = 0; i < count; i++) length += (points[i + 1] - points[i]).Length();

    float along = 0; // metres up to this point
    Vec3 across;
    for (int i = 0; i <= count; i++) {
        const Vec3 way = points[std::min(i + 1, count)] - points[std::max(i - 1, 0)];
        const Vec3 aside = Cross(look.lying ? Vec3::Up() : eye - points[i], way);
        // Where a lying band falls over an edge, it keeps its direction instead of twisting.
        const bool isEven = !look.lying || aside.Length() > way.Length() / 2;
        if (i == 0 || isEven) across = aside.Normalized();
        if (i > 0) along += (points[i] - points[i - 1]).Length();

        const float part = float(i) / float(count), half = Lerp(look.startWidth, look.endWidth, part) / 2;
        const std::uint32_t color = PackColor(ColorAt(look, along, length, part) * material.tint);
        BatchVertex edge[2] = {blank, blank};
        for (int side : {0, 1}) {
            edge[side].position = points[i] + across * (side ? half : -half);
            edge[side].uv = {along * repeatsPerMetre + material.textureOffset.x,
                             float(side) * material.textureScale.y + material.textureOffset.y};
            edge[side].color = color;
            edge[side].glow = std::uint8_t(Clamp01(material.glow) * 255);
        }
        if (i > 0) {
            corners[4 * i - 3] = edge[0];
            corners[4 * i - 2] = edge[1];
        }
        if (i < count) {
            corners[4 * i] = edge[0];
            corners[4 * i + 3] = edge[1];
        }
    }
}

}
