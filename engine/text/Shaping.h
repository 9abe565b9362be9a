// From a text to the glyphs of its fonts, before lines are made of them.
#pragma once
#include "engine/text/Markup.h"

namespace engine {

// Lengths are canvas units.
struct ShapedGlyph {
    std::uint32_t glyph, cluster; // cluster: where its letters begin in the text
    float advance;
    Vec2 offset;
};

// Letters of one font, size and direction; their glyphs stand from left to right.
struct ShapedRun {
    std::uint32_t begin, end;             // in the text
    std::uint32_t firstGlyph, glyphCount; // a picture has one that isn't drawn
    FontId font;
    std::uint8_t level; // odd: right to left
    bool widened = false, slanted = false;
    float size;
    int sprite = -1;
    bool RightToLeft() const { return level & 1; }
};

struct ShapedText {
    RichText rich;
    std::vector<ShapedGlyph> glyphs;
    std::vector<ShapedRun> runs; // in the order of the text
    std::vector<float> advances; // of each cluster, at its first letter; negative elsewhere
    std::vector<bool> breaks;    // where a line may begin; found when first needed
    std::optional<ShapedRun> ellipsis;
    bool bidirectional = false;
};

// Only if none of its letters reads the other way: a name doesn't turn the sentence that begins with it.
bool RunsFromRight(std::u16string_view paragraph);

ShapedText Shape(std::string_view text, const TextStyle& style);

inline constexpr float kInlinePictureHeight = 1.15f; // in em

}
