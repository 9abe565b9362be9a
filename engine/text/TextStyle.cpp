/*
 * Finds a font material by name and multiplies its em widths by the style's size to get canvas
 * units.
 */
#include "engine/text/TextStyle.h"

namespace engine {
namespace {

struct FontMaterial {
    std::string_view name;
    float outline, shadow; // in em
};
constexpr FontMaterial kMaterials[] = {
    {"FontMaterial/font", 0, 0},
    {"FontMaterial/font_material", 0, 0},
    {"FontMaterial/font_outline_black", 0.11f, 0.1f},
};

}

bool ApplyFontMaterial(TextStyle& style, std::string_view name) {
    for (const FontMaterial& material : kMaterials) {
        if (material.name != name) continue;
        // The style's own shadow stays untouched then, too.
        if (material.outline > 0 && style.outline > 0) return true;
        // At size 30, 0.11 em gives an outline of 3.3.
        style.outline = material.outline * style.size;
        style.shadow = material.shadow * style.size;
        return true;
    }
    return false;
}

}
