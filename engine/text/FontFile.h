// Font files, which may come from strangers: what could take endless time or memory is left out or told.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct hb_font_t;

namespace engine {

using FontPointer = std::unique_ptr<hb_font_t, void (*)(hb_font_t*)>;

// Without glyphs when the file is missing or damaged. For one thread at a time.
FontPointer OpenFont(const std::string& file);

// Whether it has letters, of measures that they can have.
bool IsUsable(hb_font_t* font);
bool IsFont(std::string_view data); // any thread

// Whether the glyph is made of few enough others.
bool IsSimple(hb_font_t* font, std::uint32_t glyph);

}
