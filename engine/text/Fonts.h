// The game's fonts by role, and the chain that stands in for the letters they lack. Main thread.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

struct hb_font_t;

namespace engine {

using FontId = std::uint8_t;

namespace Fonts {

inline constexpr FontId kDisplay = 0, kHeavy = 1, kBody = 2, kNote = 3;
// "display", "heavy", "body", "note" or, for words of a server, "letter" (see OwnFonts.h).
FontId Find(std::string_view role);
// Chinese, Japanese and Korean write the same character differently: a tag such as "ja" or "zh-Hant".
void SetLanguage(std::string_view tag);
const std::string& Language();
int Revision(); // changes with the language and the files; texts then need shaping again
void Renew();   // uses fonts that were downloaded since, see Assets::UseDownloads
// The package's own font takes the place of this one. Any thread.
void GiveUp(const std::string& file);

// The rest serves layout and drawing.

void Prepare(); // reads, in the background, what the first Chinese text would wait for
struct Face {
    std::string file;
    int version = 0; // of the file: its glyphs have numbers of their own
    hb_font_t* shaper = nullptr;
    float unitsPerEm = 1;
    float ascent = 0, descent = 0, capHeight = 0; // in em, all positive
    bool heavy = false, slanted = false;          // stand-ins are widened and slanted to match
};
const Face& Get(FontId font);
FontId Heavy(FontId font); // what <b> turns it into
// The first font of the chain that has the character; `font` itself when none has.
FontId ForCharacter(FontId font, char32_t character);

}
}
