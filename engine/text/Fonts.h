// The game's fonts by role, and the chain of fonts that stand in for the letters they lack. Main thread.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

struct hb_font_t;

namespace engine {

using FontId = std::uint8_t; // one of those below, or a stand-in

namespace Fonts {

inline constexpr FontId kDisplay = 0, kHeavy = 1, kBody = 2, kNote = 3;

// A server can send font files in the place of the package's, and these could draw any word as another one.
// So what the game says is drawn with Own(kBody) and the like, which always use the package's files. kBody
// itself may use the server's, and is for the server's words: the role "letter" in layouts.
constexpr FontId Own(FontId font) { return FontId(font | 0x80); }
constexpr bool IsOwn(FontId font) { return font == Own(font); }
inline constexpr FontId kLetter = 0x40 | kBody; // that role; the same font as kBody

// "display", "heavy", "body", "note" or "letter".
FontId Find(std::string_view role);
// Chinese, Japanese and Korean write the same character differently: a tag such as "ja" or "zh-Hant".
void SetLanguage(std::string_view tag);
const std::string& Language();
int Revision(); // changes with the language and the files; texts then need shaping again
void Renew();   // uses the files that Assets::FileInUse names now
// The package's own font takes the place of this one, which can't be used. Any thread.
void GiveUp(const std::string& file);

// ---- for layout and drawing

// Reads, in the background, what the first Chinese text would wait for.
void Prepare(std::function<void()> done);
struct Face {
    std::string file;
    int version = 0; // grows with each change of the file, whose glyphs have numbers of their own
    hb_font_t* shaper = nullptr;
    float unitsPerEm = 1;
    float ascent = 0, descent = 0, capHeight = 0; // in em, all positive
    bool heavy = false, slanted = false;          // stand-ins are widened and slanted to match
};
const Face& Get(FontId font);
FontId Heavy(FontId font); // what <b> turns it into
// The first font of the chain that has the character; `font` itself when none has.
FontId ForCharacter(FontId font, char32_t character);
// For what is kept by font: a font and its Own give the same, as long as both use one file.
FontId IdOfFile(FontId font);

}
}
