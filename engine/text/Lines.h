// Breaks a shaped text into lines that fit a box, if need be by making it smaller or leaving something out.
// TextLayout places them. Lengths are canvas units, before a text shrinks.
#pragma once
#include "engine/text/Shaping.h"

#include <limits>

namespace engine {

struct TextLine {
    std::size_t begin = 0, end = 0; // in the text, without the line feed
    std::size_t inkEnd = 0;         // without the blanks that hang over where the line was wrapped
    float width = 0;                // up to inkEnd
    float ascent = 0, descent = 0;
    float spacing = 1;       // what its height is multiplied with; the first line's is 1
    bool wrapped = false;    // goes on in the next line
    bool splitsWord = false; // it ends within a word that is too long for any line
    bool ellipsis = false;   // one stands at its end, in place of the rest
};

struct FittedText {
    std::vector<TextLine> lines; // at least one, also of an empty text
    float scale = 1;             // below 1 when it had to shrink
    bool truncated = false;      // something was left out
};

inline constexpr float kUnlimited = std::numeric_limits<float>::infinity();

// As the style says. `room`: what the text may take; zero or kUnlimited: no limit in that direction.
FittedText FitText(ShapedText& text, const TextStyle& style, Vec2 room);
// As many lines as the text itself has, or as a width makes of it.
std::vector<TextLine> BreakLines(ShapedText& text, const TextStyle& style, float width = kUnlimited);
// From the top of the first line to the bottom of the last.
Vec2 SizeOf(const std::vector<TextLine>& lines);

}
