// Breaks a shaped text into lines, and shortens one that doesn't fit. TextLayout decides how wide they may
// be, and places them. Lengths are canvas units, before a text shrinks.
#pragma once
#include "engine/text/Shaping.h"

#include <limits>

namespace engine {

inline constexpr float kTolerance = 0.05f; // lengths that differ by less are the same

struct TextLine {
    std::size_t begin = 0, end = 0; // in the text, without the line feed
    std::size_t inkEnd = 0;         // without the blanks that hang over where the line was wrapped
    float width = 0;                // up to inkEnd
    float ascent = 0, descent = 0;
    bool wrapped = false;    // goes on in the next line
    bool splitsWord = false; // it ends within a word that is too long for any line
    bool ellipsis = false;   // one stands at its end, in place of the rest
};

inline constexpr float kUnlimited = std::numeric_limits<float>::infinity();

// At least one line, also of an empty text. `width`: what none may exceed, or kUnlimited.
std::vector<TextLine> BreakLines(ShapedText& text, const TextStyle& style, float width);
// From the top of the first line to the bottom of the last.
Vec2 SizeOf(const std::vector<TextLine>& lines, const TextStyle& style);
// Ends the line with an ellipsis, within the width. Only for texts whose style has one.
void Shorten(TextLine& line, const ShapedText& text, float width);

}
