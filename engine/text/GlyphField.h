// Distance fields of single glyphs.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

// One byte a pixel: 127.5 is the outline, more is inside; a step is kGlyphSpread / 127.5 pixels.
inline constexpr int kGlyphSize = 56;   // pixels to the em
inline constexpr int kGlyphSpread = 12; // how far outside the outline the field reaches

struct GlyphField {
    int left = 0, top = 0; // from the pen on the baseline to the top left corner, y up
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels; // top row first; empty for blanks
};

// Fonts stay open. For one thread at a time.
class GlyphRenderer {
public:
    GlyphRenderer();
    ~GlyphRenderer();
    // Nothing for a font that can't be used.
    std::optional<GlyphField> Render(const std::string& fontFile, std::uint32_t glyph);

private:
    struct Library;
    std::unique_ptr<Library> library;
};

}
