// The package's own fonts, also where others were downloaded in their place: a font can draw any word as
// another one. All texts have them but those of the role "letter", which hold words of a server.
#pragma once
#include "engine/text/Fonts.h"

namespace engine::Fonts {

inline constexpr FontId kLetter = 0x40 | kBody; // of a text; it is laid out in kBody

constexpr FontId Own(FontId font) { return FontId(font | 0x80); }
constexpr bool IsOwn(FontId font) { return font == Own(font); }

// The same for all that use one file at the moment.
FontId IdOfFile(FontId font);

}
