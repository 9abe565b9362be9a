/*
 * Shapes text with HarfBuzz, after ICU has given its letters direction levels where the text may
 * need them. Each span is cut into items of one font, script and direction, and each item that
 * isn't empty becomes a run whose glyphs are appended to the result. Levels and advances must be
 * ready before the first span is shaped. The ellipsis comes last, because it borrows a place
 * behind the text that must be gone again afterwards.
 */
#include "engine/text/Shaping.h"

#include "engine/assets/Assets.h"

#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/uchar.h>
#include <unicode/utf16.h>

namespace engine {
namespace {

constexpr char16_t kEllipsis = u'\u2026', kInvisible = u'\u200b';

bool MayRunRightToLeft(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t c) {
        // The upper range is wide on purpose of speed: it also takes in full-width Latin and a
        // picture's U+FFFC. A needless yes costs a run of the algorithm, while a wrong no would
        // leave letters in the wrong order.
        const bool isOfSuchScript = (c >= 0x590 && c < 0x900) || c >= 0xfb1d; // Hebrew, Arabic, their forms
        const bool isDirectionMark = c >= 0x200e && c < 0x2070;
        const bool isHalf = c >= 0xd800 && c < 0xdc00; // of a rare letter, whatever its script
        return isOfSuchScript || isDirectionMark || isHalf;
    });
}

// By the bidirectional algorithm, for each paragraph.
std::vector<UBiDiLevel> FindLevels(const std::u16string& text) {
    // One object serves all calls, so they must not overlap.
    static UBiDi* const bidi = ubidi_open();
    std::vector<UBiDiLevel> levels(text.size());
    std::size_t end = 0;
    while (end < text.size()) {
        const std::size_t begin = end;
        // The newline belongs to the paragraph it ends: "ab\ncd" is cut into 0 to 3 and 3 to 5.
        // Without a newline, npos is brought down to the last letter, and `end` becomes the text's
        // size.
        end = std::min(text.find(u'\n', begin), text.size() - 1) + 1;
        const auto length = std::int32_t(end - begin);
        // The base is set outright instead of leaving it to ICU, whose default goes by the first
        // strong letter. TextLayout asks the same function, so both agree on a paragraph's
        // direction.
        const UBiDiLevel base = RunsFromRight({text.data() + begin, end - begin}) ? 1 : 0;
        UErrorCode error = U_ZERO_ERROR;
        ubidi_setPara(bidi, text.data() + begin, length, base, nullptr, &error);
        const UBiDiLevel* found = ubidi_getLevels(bidi, &error);
        // Copied at once, since the next paragraph reuses the object. After an error the levels
        // stay 0, which is left to right.
        if (U_SUCCESS(error)) std::copy_n(found, length, levels.begin() + std::ptrdiff_t(begin));
    }
    return levels;
}

class Shaper {
public:
    Shaper(ShapedText& out, const TextStyle& style) : out(out), text(out.rich.text), style(style) {}

    void Run() {
        out.bidirectional = MayRunRightToLeft(text);
        if (out.bidirectional) levels = FindLevels(text);
        // -1 marks a letter at which no cluster begins; AddGlyphs and AddPicture overwrite it
        // where one does. Newlines get no glyph and keep it, so ContinuesCluster has to ask about
        // them separately.
        out.advances.assign(text.size(), -1.f);
        const auto& spans = out.rich.spans;
        for (std::size_t i = 0; i < spans.size(); i++) {
            if (spans[i].sprite >= 0)
                AddPicture(spans[i]);
            else
                ShapeSpan(spans[i], std::uint32_t(out.rich.EndOf(i)));
        }
        if (style.ellipsis) ShapeEllipsis();
    }

private:
    // What letters have in common that are shaped together.
    struct Item {
        FontId font;
        hb_script_t script;
        std::uint8_t level;
        bool operator==(const Item&) const = default;
    };

    // Cuts it where the font, the script or the direction changes.
    void ShapeSpan(const TextSpan& span, std::uint32_t end) {
        // In "abc где" the blank takes the Latin script from the letters before it, and the cut
        // comes at 4, where the script becomes Cyrillic.
        Item item{span.font, HB_SCRIPT_COMMON, 0}; // so far: what begins at `begin`
        std::uint32_t begin = span.begin;
        std::uint32_t next = span.begin;
        while (next < end) {
            const std::uint32_t at = next;
            char32_t character;
            // Moves `next` by two for a surrogate pair; `at` keeps the place where the character
            // begins.
            U16_NEXT(text.data(), next, end, character);
            if (character == '\n') {
                // The newline itself is left out of both items. `item` is kept, so digits that
                // begin the next line still have a script to go on with.
                ShapeItem(span, item, begin, at);
                begin = next;
                continue;
            }
            const Item own = ItemOf(character, at, span, item);
            // Signs and digits at the start take the script of what follows.
            const bool onlyGainsScript =
                own.font == item.font && own.level == item.level && item.script == HB_SCRIPT_COMMON;
            if (at > begin && own != item && !onlyGainsScript) {
                ShapeItem(span, item, begin, at);
                begin = at;
            }
            item = own;
        }
        ShapeItem(span, item, begin, end);
    }

    Item ItemOf(char32_t character, std::uint32_t at, const TextSpan& span, const Item& before) const {
        Item item{before.font, before.script, LevelAt(at)};
        if (character < 0x80) {
            // Setting this bit turns 'A' (0x41) into 'a' (0x61). The neighbours of the capitals
            // stay outside: '@' becomes 0x60 and '[' becomes 0x7b.
            const char32_t small = character | 0x20;
            if (small >= 'a' && small <= 'z') item.script = HB_SCRIPT_LATIN;
            item.font = span.font;
            return item;
        }
        hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
        const hb_script_t script = hb_unicode_script(unicode, character);
        // Common and inherited characters keep the script of what precedes them, so punctuation
        // doesn't cut a word from its sentence.
        if (script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED) item.script = script;
        if (!BelongsToLetter(hb_unicode_general_category(unicode, character)))
            item.font = Fonts::ForCharacter(span.font, character);
        return item;
    }

    std::uint8_t LevelAt(std::uint32_t at) const { return levels.empty() ? std::uint8_t(0) : levels[at]; }

    // Marks and invisible signs stay in the font of the letter before them.
    static bool BelongsToLetter(hb_unicode_general_category_t category) {
        return category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK ||
               category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
               category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
               category == HB_UNICODE_GENERAL_CATEGORY_FORMAT;
    }

    void ShapeItem(const TextSpan& span, const Item& item, std::uint32_t begin, std::uint32_t end) {
        // Happens with empty spans and with newlines that follow each other.
        if (begin >= end) return;
        // Comes before the faces are looked up, because it may call Fonts::GiveUp.
        hb_buffer_t* const buffer = ShapeLetters(item, begin, end);
        const Fonts::Face &face = Fonts::Get(item.font), &wanted = Fonts::Get(span.font);
        const bool isStandIn = item.font != span.font;
        const ShapedRun run{.begin = begin,
                            .end = end,
                            .firstGlyph = std::uint32_t(out.glyphs.size()),
                            .glyphCount = hb_buffer_get_length(buffer),
                            .font = item.font,
                            .level = item.level,
                            .widened = isStandIn && wanted.heavy && !face.heavy,
                            .slanted =
                                isStandIn ? span.slanted || wanted.slanted : span.slanted && !wanted.slanted,
                            .size = span.size};
        out.runs.push_back(run);
        AddGlyphs(run, face, buffer);
    }

    // The result is valid until the next call.
    hb_buffer_t* ShapeLetters(const Item& item, std::uint32_t begin, std::uint32_t end) const {
        static hb_buffer_t* const buffer = hb_buffer_create();
        hb_buffer_reset(buffer);
        // HarfBuzz gets the whole text and the item's place in it. It can then see the letters on
        // both sides, which Arabic needs to join across a change of colour, and the clusters it
        // returns are places in the whole text.
        hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(text.data()), int(text.size()),
                            begin, int(end - begin));
        hb_buffer_set_direction(buffer, item.level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer, item.script);
        hb_buffer_set_language(buffer, hb_language_from_string(Fonts::Language().c_str(), -1));

        // Without ligatures in Latin each letter keeps its own place for the caret and for letter spacing.
        static constexpr hb_feature_t kNoLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START,
                                                   HB_FEATURE_GLOBAL_END};
        const bool isLatin = item.script == HB_SCRIPT_LATIN || item.script == HB_SCRIPT_COMMON;
        const Fonts::Face& face = Fonts::Get(item.font);
        hb_shape(face.shaper, buffer, &kNoLigatures, isLatin ? 1 : 0);

        constexpr std::uint32_t kMostOfOne = 8, kSpare = 64; // a font can turn one letter into thousands
        // A single letter may thus become 72 glyphs at most. Beyond the limit the run stays but
        // has no glyphs, and its letters keep their negative advances.
        if (hb_buffer_get_length(buffer) > kMostOfOne * (end - begin) + kSpare) {
            Fonts::GiveUp(face.file);
            hb_buffer_set_length(buffer, 0);
        }
        return buffer;
    }

    void AddGlyphs(const ShapedRun& run, const Fonts::Face& face, hb_buffer_t* buffer) {
        constexpr float kFarthest = 0.6f; // em: no pile of marks reaches the lines above and below
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, nullptr);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
        // From font units to canvas units: at size 30 and 1000 units per em, an advance of 500
        // becomes 15.
        const float scale = run.size / face.unitsPerEm;
        for (std::uint32_t i = 0; i < run.glyphCount; i++) {
            const std::uint32_t cluster = infos[i].cluster;
            const bool isLastOfCluster = i + 1 == run.glyphCount || infos[i + 1].cluster != cluster;
            float advance = float(places[i].x_advance) * scale;
            // Spacing is added once for a cluster, behind its last glyph, so that it doesn't pull
            // an accent away from its letter.
            if (isLastOfCluster) advance += style.letterSpacing;
            const float up =
                std::clamp(float(places[i].y_offset) / face.unitsPerEm, -kFarthest, kFarthest) * run.size;
            out.glyphs.push_back(
                {infos[i].codepoint, cluster, advance, {float(places[i].x_offset) * scale, up}});
            // The ellipsis has the text's length as its cluster, one past the end of `advances`.
            if (!out.IsOfEllipsis(out.glyphs.back()))
                out.advances[cluster] = std::max(out.advances[cluster], 0.f) + advance;
        }
    }

    // As wide as its letters' size says, in place of a glyph.
    void AddPicture(const TextSpan& span) {
        // Never flat: what is missing has a placeholder.
        const Vec2 size = Assets::FindSprite(out.rich.sprites[std::size_t(span.sprite)]).size;
        // At size 40 the picture is 46 high, so one twice as wide as high takes 92.
        const float width = span.size * kInlinePictureHeight * size.x / size.y;
        out.runs.push_back({.begin = span.begin,
                            .end = span.begin + 1,
                            .firstGlyph = std::uint32_t(out.glyphs.size()),
                            .glyphCount = 1,
                            .font = span.font,
                            .level = LevelAt(span.begin),
                            .size = span.size,
                            .sprite = span.sprite});
        out.glyphs.push_back({0, span.begin, width, {}});
        out.advances[span.begin] = width;
    }

    // As if it stood behind the text.
    void ShapeEllipsis() {
        const auto end = std::uint32_t(text.size());
        // ShapeLetters reads from `text`, so the sign has to stand there for the moment.
        // `advances` keeps its size, by which IsOfEllipsis tells the sign from real letters.
        text += kEllipsis;
        const Item item{Fonts::ForCharacter(style.font, kEllipsis), HB_SCRIPT_COMMON, 0};
        ShapeItem({end, style.font, style.size}, item, end, end + 1);
        text.pop_back();
    }

    ShapedText& out;
    std::u16string& text; // of `out`
    const TextStyle& style;
    std::vector<UBiDiLevel> levels; // of each letter; none when all run from left to right
};

}

bool RunsFromRight(std::u16string_view paragraph) {
    bool hasLetters = false; // from right to left
    std::size_t i = 0;
    while (i < paragraph.size()) {
        UChar32 character;
        U16_NEXT(paragraph.data(), i, paragraph.size(), character);
        const UCharDirection direction = u_charDirection(character);
        // One letter that reads from the left settles it. Digits, blanks and signs decide nothing,
        // so a paragraph of those alone runs from the left too.
        if (direction == U_LEFT_TO_RIGHT) return false;
        if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) hasLetters = true;
    }
    return hasLetters;
}

ShapedText Shape(std::string_view text, const TextStyle& style) {
    ShapedText shaped;
    shaped.rich = ParseMarkup(text, style);
    // One unit is replaced by one unit, so the beginnings of the spans stay right. Newlines
    // remain, as they separate the paragraphs.
    for (char16_t& c : shaped.rich.text) {
        if (c == '\t')
            c = ' ';
        else if (c < ' ' && c != '\n')
            c = kInvisible;
    }
    Shaper(shaped, style).Run();
    return shaped;
}

}
