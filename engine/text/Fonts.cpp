#include "engine/text/Fonts.h"
#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Worker.h"
#include "engine/text/FontFile.h"

#include <hb-ot.h>
#include <set>

namespace engine::Fonts {
namespace {

struct Row {
    std::string_view role, file;
    bool heavy = false, slanted = false;
};
// The roles, then the stand-ins in the order in which they are asked: a FontId is the place in this list. The
// asset build takes the files from their packages.
constexpr Row kFonts[] = {
    {"display", "Lato-BlackItalic", true, true},
    {"heavy", "Lato-Black", true},
    {"body", "Lato-Heavy"},
    {"note", "Lato-Bold"},
    {"", "NotoSansCJK-Bold", true}, // wider strokes would fill its gaps
    {"", "NotoSans-Bold"},
    {"", "NotoSansArabic-Bold"},
    {"", "NotoSansHebrew-Bold"},
    {"", "NotoSansThai-Bold"},
    {"", "NotoSansDevanagari-Bold"},
    {"", "NotoSansBengali-Bold"},
    {"", "NotoSansTamil-Bold"},
    {"", "NotoSansTelugu-Bold"},
    {"", "NotoSansGujarati-Bold"},
    {"", "NotoSansGurmukhi-Bold"},
    {"", "NotoSansKannada-Bold"},
    {"", "NotoSansMalayalam-Bold"},
    {"", "NotoSansSinhala-Bold"},
    {"", "NotoSansMyanmar-Bold"},
    {"", "NotoSansKhmer-Bold"},
    {"", "NotoSansLao-Bold"},
    {"", "NotoSansGeorgian-Bold"},
    {"", "NotoSansArmenian-Bold"},
    {"", "NotoSansEthiopic-Bold"},
    {"", "Symbola_hint"},
};
constexpr FontId kCjk = kNote + 1; // the first stand-in
static_assert(kFonts[kDisplay].role == "display" && kFonts[kHeavy].role == "heavy" &&
              kFonts[kBody].role == "body" && kFonts[kNote].role == "note" && kFonts[kCjk].role.empty());

constexpr FontId PlaceOf(FontId id) { return id & 0x3f; } // without its flags
constexpr FontId OwnIf(bool isOwn, FontId id) { return isOwn ? Own(id) : id; }

std::string language = "en";
int revision = 0;

std::set<std::string> givenUp; // files

std::string OwnFileOf(const Row& row) {
    return (Assets::PackageFolder() / Concat("fonts/", row.file, ".font")).string();
}
std::string FileOf(const Row& row) {
    const std::string file = Assets::FileInUse(Concat("fonts/", row.file, ".font")).string();
    return givenUp.contains(file) ? OwnFileOf(row) : file;
}

// Opens the file, in place of what was open before, and measures it.
void Open(Face& face, const Row& row, const std::string& file) {
    if (file == face.file) return;
    if (face.shaper) {
        hb_font_destroy(face.shaper);
        face.version++;
        revision++;
    }
    face.file = file;
    face.heavy = row.heavy;
    face.slanted = row.slanted;
    face.shaper = OpenFont(face.file).release();
    hb_face_t* source = hb_font_get_face(face.shaper);
    face.unitsPerEm = float(hb_face_get_upem(source));
    const auto metric = [&](hb_ot_metrics_tag_t tag) {
        hb_position_t value = 0;
        hb_ot_metrics_get_position_with_fallback(face.shaper, tag, &value);
        return float(value) / face.unitsPerEm;
    };
    // Capitals stand in the middle of the line.
    face.capHeight = metric(HB_OT_METRICS_TAG_CAP_HEIGHT);
    const float height = metric(HB_OT_METRICS_TAG_HORIZONTAL_ASCENDER) -
                         metric(HB_OT_METRICS_TAG_HORIZONTAL_DESCENDER) +
                         metric(HB_OT_METRICS_TAG_HORIZONTAL_LINE_GAP);
    face.ascent = (height + face.capHeight) / 2;
    face.descent = (height - face.capHeight) / 2;
    if (!IsUsable(face.shaper)) GiveUp(face.file);
}

struct Font {
    Face face, own;          // both are opened when first needed; `own` only where another file is in use
    bool isReplaced = false; // `face` has another file than the package's
};
std::array<Font, std::size(kFonts)> fonts;

void OpenFileInUse(Font& font, const Row& row) {
    Open(font.face, row, FileOf(row));
    font.isReplaced = font.face.file != OwnFileOf(row);
}

// With its `face` open.
Font& FontOf(FontId id) {
    Font& font = fonts.at(PlaceOf(id));
    if (!font.face.shaper) OpenFileInUse(font, kFonts[PlaceOf(id)]);
    return font;
}

}

const Face& Get(FontId id) {
    Font& font = FontOf(id);
    if (!IsOwn(id) || !font.isReplaced) return font.face;
    if (!font.own.shaper) Open(font.own, kFonts[PlaceOf(id)], OwnFileOf(kFonts[PlaceOf(id)]));
    return font.own;
}

FontId IdOfFile(FontId font) { return FontOf(font).isReplaced ? font : PlaceOf(font); }

FontId Find(std::string_view role) {
    if (role == "letter") return kLetter;
    for (FontId id = 0; id < kCjk; id++)
        if (role == kFonts[id].role) return id;
    LogError("unknown font: ", role);
    return kBody;
}

void SetLanguage(std::string_view tag) {
    if (tag == language) return;
    language = tag; // shaping picks the glyphs that its region uses
    revision++;
}

const std::string& Language() { return language; }
int Revision() { return revision; }
FontId Heavy(FontId font) { return Get(font).heavy ? font : OwnIf(IsOwn(font), kHeavy); }

static void UseFiles() {
    const int before = revision;
    for (FontId id = 0; id < std::size(kFonts); id++) {
        if (fonts[id].face.shaper) OpenFileInUse(fonts[id], kFonts[id]);
        if (fonts[id].own.shaper) Open(fonts[id].own, kFonts[id], OwnFileOf(kFonts[id]));
    }
    const bool haveChanged = revision != before;
    if (haveChanged) Localization::changed.Raise(); // all texts are laid out anew
}

void Renew() {
    givenUp.clear();
    UseFiles();
}

void GiveUp(const std::string& file) {
    MainThread::Post([file] {
        if (!givenUp.insert(file).second) return;
        LogError("missing or damaged font: ", file);
        UseFiles();
    });
}

void Prepare(std::function<void()> done) {
    const auto shape = [](FontPointer font) {
        hb_buffer_t* buffer = hb_buffer_create();
        hb_buffer_add_utf8(buffer, "球", -1, 0, -1);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(font.get(), buffer, nullptr, 0);
        hb_buffer_destroy(buffer);
    };
    // This thread's own font, which keeps what it has read. Several threads may shape with one.
    FontPointer font(hb_font_reference(Get(kCjk).shaper), hb_font_destroy);
    Worker::Run(shape, std::move(done), std::move(font));
}

// Dashes, quotes and dots that Chinese writes as wide as its characters, and in their middle.
static bool IsChineseMark(char32_t character) {
    const bool isShared = character == U'—' || character == U'“' || character == U'”' || character == U'…';
    return isShared && language.starts_with("zh");
}

FontId ForCharacter(FontId font, char32_t character) {
    const auto has = [character](FontId id) {
        hb_codepoint_t glyph;
        return hb_font_get_nominal_glyph(Get(id).shaper, character, &glyph) != 0;
    };
    const FontId chinese = OwnIf(IsOwn(font), kCjk);
    if (IsChineseMark(character) && has(chinese)) return chinese;
    if (has(font)) return font;
    for (FontId id = kCjk; id < std::size(kFonts); id++) {
        const FontId standIn = OwnIf(IsOwn(font), id);
        if (has(standIn)) return standIn;
    }
    return font;
}

}
