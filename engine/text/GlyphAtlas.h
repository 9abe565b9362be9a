// The distance fields of all glyphs seen so far, packed on pages, from which texts are drawn. They are made
// on a thread of their own (GlyphMaker): a text shows once its glyphs are there. Main thread.
#pragma once
#include "engine/text/Fonts.h"
#include "engine/text/GlyphField.h"

#include <optional>

namespace engine::Glyphs {

inline constexpr int kPageSize = 2048;

struct Glyph {
    std::int16_t left = 0, top = 0;      // as in GlyphField
    std::uint16_t x = 0, y = 0;          // on the page, from the top left
    std::uint16_t width = 0, height = 0; // nothing to draw when zero
    std::uint8_t page = 0;
};

// Null while it is being made. The pointer stays valid.
const Glyph* Find(FontId font, std::uint32_t glyph);
int Revision(); // changes when glyphs have arrived
// Waits for all that Find has asked for, so many seconds at most.
void Await(double most);

// For tools that take pictures, and for tests: Find makes the glyph itself.
void SetSynchronous(bool synchronous);

// ---- for drawing
const std::uint8_t* Page(int page); // kPageSize rows of as many bytes
struct Rows {
    int first, count;
};
std::optional<Rows> TakeChangedRows(int page); // since the last call; nothing when none has changed

}
