#pragma once
#include "engine/text/Shaping.h"

#include <limits>

namespace engine {

inline constexpr float kTolerance = 0.05f; // of lengths that should be equal

// Lengths are canvas units, before a text shrinks.
struct TextLine {
    std::size_t begin = 0, end = 0; // without the line feed
    std::size_t inkEnd = 0;         // without the blanks that hang over where the line was wrapped
    float width = 0;                // up to inkEnd
    float ascent = 0, descent = 0;
    bool wrapped = false;    // goes on in the next line
    bool splitsWord = false; // for want of a better place
    bool ellipsis = false;
};

inline constexpr float kUnlimited = std::numeric_limits<float>::infinity();

std::vector<TextLine> BreakLines(ShapedText& text, const TextStyle& style, float width);
// From the top of the first line to the bottom of the last.
Vec2 SizeOf(const std::vector<TextLine>& lines, const TextStyle& style);
// Ends the line with an ellipsis, within the width.
void Shorten(TextLine& line, const ShapedText& text, float width);

}
