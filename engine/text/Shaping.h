// Turns a text into the glyphs of its fonts, in the order of the text; TextLayout makes lines of them.
// Letters that belong together, such as one with its accents, are a cluster.
#pragma once
#include "engine/text/Markup.h"

namespace engine {

// Lengths are canvas units.
struct ShapedGlyph {
    std::uint32_t glyph;
    std::uint32_t cluster; // where that begins in the text
    float advance;         // to the next glyph
    Vec2 offset;           // from where it would stand
};

// Letters of one font, size and direction; their glyphs stand from left to right.
struct ShapedRun {
    std::uint32_t begin, end;             // in the text
    std::uint32_t firstGlyph, glyphCount; // a picture has one that isn't drawn
    FontId font;
    std::uint8_t level;                    // of the bidirectional algorithm; odd: right to left
    bool widened = false, slanted = false; // a stand-in, so that it goes with its neighbours
    float size;
    int sprite = -1; // a picture's, as in TextSpan
    bool RightToLeft() const { return level & 1; }
};

struct ShapedText {
    RichText rich;
    std::vector<ShapedGlyph> glyphs;
    std::vector<ShapedRun> runs; // in the order of the text; then the ellipsis, if the style wants one
    std::vector<float> advances; // of each cluster, at its first letter; negative elsewhere
    std::vector<bool> breaks;    // where a line may begin; found when first needed
    bool bidirectional = false;  // some may run from right to left

    bool ContinuesCluster(std::size_t at) const { return advances[at] < 0 && rich.text[at] != '\n'; }
    bool IsOfEllipsis(const ShapedGlyph& glyph) const { return glyph.cluster >= advances.size(); }
};

// Whether a paragraph as a whole runs from right to left: only if none of its letters reads the other way, so
// that a name doesn't turn the sentence that begins with it.
bool RunsFromRight(std::u16string_view paragraph);

ShapedText Shape(std::string_view text, const TextStyle& style);

inline constexpr float kInlinePictureHeight = 1.15f; // in em

}
