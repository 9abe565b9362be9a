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
        return c >= 0x590 &&
               (c < 0x900 || (c >= 0x200e && c < 0x2070) || (c >= 0xd800 && c < 0xdc00) || c >= 0xfb1d);
    });
}

std::vector<UBiDiLevel> FindLevels(const std::u16string& text) {
    static UBiDi* const bidi = ubidi_open();
    std::vector<UBiDiLevel> levels(text.size());
    for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        end = std::min(text.find(u'\n', begin), text.size() - 1) + 1;
        const auto length = std::int32_t(end - begin);
        const UBiDiLevel base = RunsFromRight({text.data() + begin, end - begin});
        UErrorCode error = U_ZERO_ERROR;
        ubidi_setPara(bidi, text.data() + begin, length, base, nullptr, &error);
        const UBiDiLevel* found = ubidi_getLevels(bidi, &error);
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
        out.advances.assign(text.size(), -1.f);
        for (std::size_t i = 0; i < out.rich.spans.size(); i++) {
            const TextSpan& span = out.rich.spans[i];
            std::size_t end = i + 1 < out.rich.spans.size() ? out.rich.spans[i + 1].begin : text.size();
            if (span.sprite >= 0)
                Picture(span);
            else
                Span(span, span.begin, std::uint32_t(end));
        }
        if (style.ellipsis) Ellipsis();
    }

private:
    struct Item {
        FontId font;
        hb_script_t script;
        std::uint8_t level;
        bool operator==(const Item&) const = default;
    };

    // Cuts where the font, the script or the direction changes.
    void Span(const TextSpan& span, std::uint32_t begin, std::uint32_t end) {
        hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
        Item item{span.font, HB_SCRIPT_COMMON, 0};
        std::uint32_t start = begin;
        for (std::uint32_t i = begin; i < end;) {
            std::uint32_t at = i;
            char32_t c;
            U16_NEXT(text.data(), i, end, c);
            if (c == '\n') {
                ShapeItem(span, item, start, at);
                start = i;
                continue;
            }
            Item next{item.font, item.script, levels.empty() ? std::uint8_t(0) : levels[at]};
            if (c < 0x80) {
                next.font = span.font;
                if ((c | 0x20) >= 'a' && (c | 0x20) <= 'z') next.script = HB_SCRIPT_LATIN;
            } else {
                hb_script_t script = hb_unicode_script(unicode, c);
                if (script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED) next.script = script;
                if (!Joins(hb_unicode_general_category(unicode, c)))
                    next.font = Fonts::ForCharacter(span.font, c);
            }
            if (at > start && next != item) {
                // Signs and digits at the start take the script of what follows.
                bool sameButScript = next.font == item.font && next.level == item.level;
                if (!sameButScript || item.script != HB_SCRIPT_COMMON) {
                    ShapeItem(span, item, start, at);
                    start = at;
                }
            }
            item = next;
        }
        ShapeItem(span, item, start, end);
    }

    // Marks and invisible signs stay in the font of the letter before them.
    static bool Joins(hb_unicode_general_category_t category) {
        switch (category) {
        case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_FORMAT:
            return true;
        default:
            return false;
        }
    }

    void ShapeItem(const TextSpan& span, const Item& item, std::uint32_t begin, std::uint32_t end) {
        if (begin >= end) return;
        static hb_buffer_t* const buffer = hb_buffer_create();
        hb_buffer_reset(buffer);
        hb_buffer_add_utf16(buffer, reinterpret_cast<const std::uint16_t*>(text.data()), int(text.size()),
                            begin, int(end - begin));
        hb_buffer_set_direction(buffer, item.level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer, item.script);
        hb_buffer_set_language(buffer, hb_language_from_string(Fonts::Language().c_str(), -1));

        // Without ligatures in Latin each letter keeps its own place for the caret and for letter spacing.
        static constexpr hb_feature_t kNoLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, HB_FEATURE_GLOBAL_START,
                                                   HB_FEATURE_GLOBAL_END};
        bool latin = item.script == HB_SCRIPT_LATIN || item.script == HB_SCRIPT_COMMON;
        const Fonts::Face& face = Fonts::Get(item.font);
        hb_shape(face.shaper, buffer, &kNoLigatures, latin ? 1 : 0);
        constexpr std::uint32_t kMostOfOne = 8, kSpare = 64; // a font can turn one letter into thousands
        if (hb_buffer_get_length(buffer) > kMostOfOne * (end - begin) + kSpare) {
            Fonts::GiveUp(face.file);
            hb_buffer_set_length(buffer, 0);
        }

        const Fonts::Face& asked = Fonts::Get(span.font);
        bool standIn = item.font != span.font;
        ShapedRun run{begin,     end,       std::uint32_t(out.glyphs.size()), hb_buffer_get_length(buffer),
                      item.font, item.level};
        run.widened = standIn && asked.heavy && !face.heavy;
        run.slanted = standIn ? span.slanted || asked.slanted : span.slanted && !asked.slanted;
        run.size = span.size;

        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, nullptr);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
        float scale = span.size / face.unitsPerEm;
        for (std::uint32_t i = 0; i < run.glyphCount; i++) {
            std::uint32_t cluster = infos[i].cluster;
            float advance = float(places[i].x_advance) * scale;
            bool lastOfCluster = i + 1 == run.glyphCount || infos[i + 1].cluster != cluster;
            if (lastOfCluster) advance += style.letterSpacing;
            constexpr float kFarthest = 0.6f; // em: no pile of marks reaches the lines above and below
            const float up =
                std::clamp(float(places[i].y_offset) / face.unitsPerEm, -kFarthest, kFarthest) * span.size;
            out.glyphs.push_back(
                {infos[i].codepoint, cluster, advance, {float(places[i].x_offset) * scale, up}});
            if (cluster < out.advances.size()) {
                float& sum = out.advances[cluster];
                sum = std::max(sum, 0.f) + advance;
            }
        }
        out.runs.push_back(run);
    }

    void Picture(const TextSpan& span) {
        Vec2 size = Assets::FindSprite(out.rich.sprites[std::size_t(span.sprite)]).size;
        float width = span.size * kInlinePictureHeight * size.x / size.y;
        ShapedRun run{span.begin, span.begin + 1, std::uint32_t(out.glyphs.size()),
                      1,          span.font,      levels.empty() ? std::uint8_t(0) : levels[span.begin]};
        run.size = span.size;
        run.sprite = span.sprite;
        out.glyphs.push_back({0, span.begin, width, {}});
        out.advances[span.begin] = width;
        out.runs.push_back(run);
    }

    // A run past the end of the text, for lines that are cut.
    void Ellipsis() {
        auto end = std::uint32_t(text.size());
        text += kEllipsis;
        ShapeItem({end, style.font, style.size},
                  {Fonts::ForCharacter(style.font, kEllipsis), HB_SCRIPT_COMMON, 0}, end, end + 1);
        text.pop_back();
        out.ellipsis = out.runs.back();
        out.runs.pop_back();
    }

    ShapedText& out;
    std::u16string& text;
    const TextStyle& style;
    std::vector<UBiDiLevel> levels;
};

}

bool RunsFromRight(std::u16string_view paragraph) {
    bool runs = false;
    for (std::size_t i = 0; i < paragraph.size();) {
        UChar32 character;
        U16_NEXT(paragraph.data(), i, paragraph.size(), character);
        const UCharDirection direction = u_charDirection(character);
        if (direction == U_LEFT_TO_RIGHT) return false;
        runs |= direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
    }
    return runs;
}

ShapedText Shape(std::string_view text, const TextStyle& style) {
    ShapedText shaped;
    shaped.rich = ParseMarkup(text, style);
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
