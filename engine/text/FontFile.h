// Reads font files. They may come from strangers: what could take endless time or memory is left out.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct hb_font_t;

namespace engine {

using FontPointer = std::unique_ptr<hb_font_t, void (*)(hb_font_t*)>;

// Never null: when the file is missing or damaged, the font has no glyphs.
FontPointer OpenFont(const std::string& file);

// Whether the font has letters, and the measures that letters can have.
bool IsUsable(hb_font_t* font);
// Whether this is the content of a usable font file. Any thread.
bool IsFont(std::string_view data);

// Whether the glyph is made of few enough others to be drawn.
bool IsSimple(hb_font_t* font, std::uint32_t glyph);

}
