// Distance fields of single glyphs: pictures that tell for each pixel how far the letter's outline is away. A
// shader draws sharp letters of any size from them, and outlines of any width.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

inline constexpr int kGlyphSize = 56;   // pixels to the em
inline constexpr int kGlyphSpread = 12; // pixels that the field reaches beyond the outline

struct GlyphField {
    int left = 0, top = 0; // from the pen on the baseline to the top left corner, y up
    int width = 0, height = 0;
    // The top row first; none for blanks. 127.5 is the outline, and 255 is kGlyphSpread pixels inside.
    std::vector<std::uint8_t> pixels;
};

// Keeps the fonts open. For one thread at a time.
class GlyphRenderer {
public:
    GlyphRenderer();
    ~GlyphRenderer();
    // Nothing when the font can't be used.
    std::optional<GlyphField> Render(const std::string& fontFile, std::uint32_t glyph);

private:
    struct Library;
    std::unique_ptr<Library> library;
};

}
