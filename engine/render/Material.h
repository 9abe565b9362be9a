// How a surface looks. Materials are rows of the files in assets/materials/ (see SharedMaterial), and shared
// by all who use them; Renderer::OwnMaterial makes a copy for whoever wants to change one.
#pragma once
#include "engine/math/Vectors.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class FieldVisitor;
class Texture;

class Material {
public:
    static constexpr int kOpaqueQueue = 2000, kFirstBlendQueue = 2500;

    Color tint;
    bool unlit = false;                                  // texture times tint, which may shine above 1
    float smoothness = 0.6f, metallic = 0, dissolve = 0; // of lit surfaces, from 0 to 1
    float glow = 0;                                      // of what blends: 1 adds light instead of covering
    bool mirrors = false;                                // a floor that shows the mirrored view
    std::shared_ptr<Texture> texture;                    // none is white
    std::string textureName;                             // an asset; SharedMaterial loads it
    Vec2 textureScale{1, 1}, textureOffset;
    int renderQueue = kOpaqueQueue; // lower ones are drawn first
    // It is mixed with what is behind it. Such surfaces come last, the furthest first.
    bool Blends() const { return renderQueue >= kFirstBlendQueue; }

    // The same values for code that knows them by name: the colour "_Tint", and for lit surfaces the numbers
    // "_Smoothness", "_Metallic" and "_DissolvePercentage". For others, HasFloat is false and the rest throw.
    bool HasFloat(std::string_view name) const;
    float GetFloat(std::string_view name) const;
    void SetColor(std::string_view name, const Color& value);
    void SetFloat(std::string_view name, float value);

    void VisitFields(FieldVisitor& visitor);
};

}
