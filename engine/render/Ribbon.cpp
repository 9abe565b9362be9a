#include "engine/render/Ribbon.h"
#include "engine/render/Batch.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"

namespace engine {

void DrawRibbon(Batch& quads, Material& material, std::span<const Vec3> points, const RibbonLook& look,
                Vec3 eye) {
    if (points.size() < 2) return;
    int count = int(points.size()) - 1;
    Texture* texture = material.texture.get();
    BatchVertex* vertex = texture ? quads.Quads(*texture, count) : quads.Quads(count);
    float width = std::max((look.startWidth + look.endWidth) / 2, 1e-4f);
    float repeats =
        texture ? material.textureScale.x * float(texture->Height()) / (width * float(texture->Width())) : 0;
    float length = 0, along = 0;
    for (int i = 0; i < count; i++) length += (points[i + 1] - points[i]).Length();
    Vec3 across;
    BatchVertex edge[2];
    for (int i = 0; i <= count; i++) {
        Vec3 way = points[std::min(i + 1, count)] - points[std::max(i - 1, 0)];
        Vec3 aside = Cross(look.lying ? Vec3::Up() : eye - points[i], way);
        // Where a lying band falls over an edge, it keeps its direction instead of twisting.
        if (!i || !look.lying || aside.Length() > way.Length() / 2) across = aside.Normalized();
        float t = float(i) / float(count), half = Lerp(look.startWidth, look.endWidth, t) / 2;
        if (i) along += (points[i] - points[i - 1]).Length();
        Color color = Lerp(look.startColor, look.endColor, t * (2 - t)); // light fades late for the eye
        if (along < look.fadeIn) color.a *= along / look.fadeIn;
        if (length - along < look.fadeOut) color.a *= std::max(length - along, 0.f) / look.fadeOut;
        for (int side = 0; side < 2; side++) {
            BatchVertex next = *vertex; // for its kind
            next.position = points[i] + across * (side ? half : -half);
            next.uv = {along * repeats + material.textureOffset.x,
                       float(side) * material.textureScale.y + material.textureOffset.y};
            next.color = PackColor(color * material.tint);
            next.glow = std::uint8_t(material.glow * 255);
            if (i) {
                vertex[side ? 3 : 0] = edge[side];
                vertex[side ? 2 : 1] = next;
            }
            edge[side] = next;
        }
        if (i && i < count) vertex += 4;
    }
}

}
