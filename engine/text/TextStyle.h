// How a text looks and fits its box. Lengths are canvas units.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/text/Fonts.h"

#include <optional>
#include <string_view>

namespace engine {

enum class TextAlign : std::uint8_t { Left, Center, Right };
enum class TextAnchor : std::uint8_t { Top, Middle, Bottom };
enum class TextWrap : std::uint8_t {
    None,  // lines end only where the text says so
    Words, // and where the box does, between words
    Late,  // as Words, but only once shrinking to `minScale` didn't help
};

struct TextStyle {
    FontId font = Fonts::kBody;
    float size = 30;
    Color color;
    // What the colour is multiplied with: at the top of the capitals, and on the baseline.
    std::optional<std::pair<Color, Color>> gradient;
    float outline = 0;                                         // its width, outside of the letters
    float shadow = 0;                                          // how far below the letters
    Color outlineColor{23 / 255.f, 11 / 255.f, 59 / 255.f, 1}; // the shadow's too
    float letterSpacing = 0;
    float lineSpacing = 1; // times the font's line height
    TextAlign align = TextAlign::Left;
    TextAnchor anchor = TextAnchor::Top;
    TextWrap wrap = TextWrap::None;
    float minScale = 1;    // how far a text may shrink to fit; below 1, a wrapped one shrinks on in need
    int maxLines = 0;      // 0: any number
    bool ellipsis = false; // ends what doesn't fit with "…"
    bool markup = true;    // off for what players write

    bool operator==(const TextStyle&) const = default;
};

// Gives a style the outline and shadow of a font material, such as "FontMaterial/font_outline_black", as wide
// as suits its size. An outline that it has stays, unless the material is plain. False without such a
// material.
bool ApplyFontMaterial(TextStyle& style, std::string_view name);

}
