#include "engine/text/TextLayout.h"

#include "engine/text/GlyphAtlas.h"
#include "engine/text/GlyphField.h"

#include <tuple>
#include <unicode/ubidi.h>

namespace engine {
namespace {

constexpr float kShrinkStep = 0.05f, kSmallest = 0.5f; // scales
constexpr float kSlant = 0.2f;                         // to the right, for each unit up
// Stand-ins come in one weight, lighter than the heavy fonts: this much more on each side, in em.
constexpr float kWiden = 0.02f;

// What of a style matters to shaping, and to lines. The rest is colours and widths.
auto ShapingPart(const TextStyle& style) {
    return std::tie(style.font, style.size, style.letterSpacing, style.ellipsis, style.markup);
}
auto LinesPart(const TextStyle& style) {
    return std::tie(style.lineSpacing, style.align, style.anchor, style.wrap, style.minScale, style.maxLines);
}

}

void TextLayout::SetText(std::string_view value) {
    if (text == value) return;
    text = value;
    DoAgainFrom(Stage::Shape);
}

void TextLayout::SetStyle(const TextStyle& value) {
    if (style == value) return;
    if (ShapingPart(style) != ShapingPart(value))
        DoAgainFrom(Stage::Shape);
    else if (LinesPart(style) != LinesPart(value))
        DoAgainFrom(Stage::Lines);
    else
        DoAgainFrom(Stage::Quads);
    style = value;
}

void TextLayout::SetBox(Vec2 size) {
    if (box == size) return;
    box = size;
    DoAgainFrom(Stage::Lines);
}

const TextLayout& TextLayout::Update(Stage upTo) {
    if (fontsRevision != Fonts::Revision()) DoAgainFrom(Stage::Shape);
    if (isWaiting && glyphsRevision != Glyphs::Revision()) DoAgainFrom(Stage::Quads);
    if (next == Stage::Shape && upTo >= Stage::Shape) {
        fontsRevision = Fonts::Revision();
        shaped = Shape(text, style);
        next = Stage::Lines;
    }
    if (next == Stage::Lines && upTo >= Stage::Lines) {
        Fitted fitted = Fit(box);
        scale = fitted.scale;
        truncated = fitted.truncated;
        Place(fitted.lines);
        next = Stage::Quads;
    }
    if (next == Stage::Quads && upTo >= Stage::Quads) {
        MakeQuads();
        next = Stage::Done;
    }
    return *this;
}

float TextLayout::PreferredWidth() {
    Update(Stage::Shape);
    return SizeOf(BreakLines(shaped, style, kUnlimited), style).x;
}

float TextLayout::PreferredHeight(float width) {
    Update(Stage::Shape);
    Fitted fitted = Fit({width, 0});
    return SizeOf(fitted.lines, style).y * fitted.scale;
}

// Breaks the text into lines, and makes it smaller where the style allows it, until it fits.
TextLayout::Fitted TextLayout::Fit(Vec2 room) {
    Fitted out;
    Vec2 size; // before it is scaled
    const Vec2 limit{room.x > 0 ? room.x : kUnlimited, room.y > 0 ? room.y : kUnlimited};
    const auto breakAt = [&](float width) {
        out.lines = BreakLines(shaped, style, width);
        size = SizeOf(out.lines, style);
    };
    const auto fits = [&] {
        return size.x * out.scale <= limit.x + kTolerance && size.y * out.scale <= limit.y + kTolerance &&
               std::ranges::none_of(out.lines, &TextLine::splitsWord);
    };
    const auto shrinkTo = [&](float smallest) {
        while (!fits() && out.scale > smallest) {
            out.scale = std::max(out.scale - kShrinkStep, smallest);
            breakAt(limit.x / out.scale);
        }
    };
    breakAt(style.wrap == TextWrap::Words ? limit.x : kUnlimited);
    if (style.wrap != TextWrap::Words && !fits())
        out.scale = std::clamp(std::min(limit.x / size.x, limit.y / size.y), style.minScale, 1.f);
    if (style.wrap == TextWrap::Late && size.x * out.scale > limit.x + kTolerance)
        breakAt(limit.x / out.scale);
    if (style.wrap != TextWrap::None) {
        shrinkTo(style.minScale);
        // Rather small than over the edge or with a number in two.
        if (style.minScale < 1 && !style.ellipsis) shrinkTo(kSmallest);
    }
    if (style.wrap != TextWrap::None && !style.ellipsis) Balance(out.lines, limit.x / out.scale);
    Cut(out, limit);
    return out;
}

// Ends Chinese lines where phrases do, if that takes no more of them. Else nothing changes.
static bool BreakAtPhrases(ShapedText& shaped, const TextStyle& style, float width,
                           std::vector<TextLine>& lines) {
    const std::u16string& text = shaped.rich.text;
    const std::vector<bool> all = shaped.breaks;
    constexpr std::u16string_view kEndsOfPhrases = u"，。！？；：";
    for (std::size_t i = 1; i < all.size(); i++)
        if (kEndsOfPhrases.find(text[i - 1]) == kEndsOfPhrases.npos) shaped.breaks[i] = false;
    std::vector<TextLine> phrases = BreakLines(shaped, style, width);
    const bool fits =
        phrases.size() == lines.size() && std::ranges::all_of(phrases, [&](const TextLine& line) {
            return !line.wrapped || shaped.breaks[line.end];
        });
    shaped.breaks = all;
    if (fits) lines = std::move(phrases);
    return fits;
}

// Makes centred lines alike, and leaves no last line with next to nothing, such as half a word of Chinese.
// What players write stays as they have seen it while they did.
void TextLayout::Balance(std::vector<TextLine>& lines, float width) {
    constexpr std::size_t kFewCharacters = 4;
    constexpr int kSteps = 6;
    const std::size_t count = lines.size();
    if (count < 2 || !style.markup || std::ranges::none_of(lines, &TextLine::wrapped)) return;
    if (BreakAtPhrases(shaped, style, width, lines) || !lines[count - 2].wrapped) return;
    const bool endsAlone = lines.back().inkEnd - lines.back().begin < kFewCharacters;
    if (style.align != TextAlign::Center && !endsAlone) return;
    // The narrowest lines that are no more than before are the most alike.
    float tooNarrow = width / 2, narrowest = width;
    for (int step = 0; step < kSteps; step++) {
        const float middle = (tooNarrow + narrowest) / 2;
        std::vector<TextLine> narrower = BreakLines(shaped, style, middle);
        const bool fits = narrower.size() == count && std::ranges::none_of(narrower, &TextLine::splitsWord);
        if (fits) {
            narrowest = middle;
            lines = std::move(narrower);
        } else {
            tooNarrow = middle;
        }
    }
}

// Leaves out what still doesn't fit, if the style says so.
void TextLayout::Cut(Fitted& text, Vec2 room) {
    std::vector<TextLine>& lines = text.lines; // at least one stays
    const std::size_t all = lines.size();
    if (style.maxLines > 0) lines.resize(std::min(all, std::size_t(style.maxLines)));
    const auto isTooHigh = [&] { return SizeOf(lines, style).y * text.scale > room.y + kTolerance; };
    while (style.ellipsis && lines.size() > 1 && isTooHigh()) lines.pop_back();
    text.truncated = lines.size() < all;
    if (!style.ellipsis) return;
    const float width = room.x / text.scale;
    if (text.truncated) Shorten(lines.back(), shaped, width);
    for (TextLine& line : lines) {
        if (line.width <= width + kTolerance) continue;
        Shorten(line, shaped, width);
        text.truncated = true;
    }
}

// The upper edge of the text, of this height, in a box.
static float TopOf(TextAnchor anchor, float height, float room) {
    if (anchor == TextAnchor::Top) return room;
    return anchor == TextAnchor::Middle ? (room + height) / 2 : height;
}

static float LeftOf(TextAlign align, float spare) {
    if (align == TextAlign::Left) return 0;
    return align == TextAlign::Center ? spare / 2 : spare;
}

void TextLayout::Place(const std::vector<TextLine>& source) {
    const Vec2 size = SizeOf(source, style) * scale;
    const Vec2 room{box.x > 0 ? box.x : size.x, box.y > 0 ? box.y : size.y};
    float top = TopOf(style.anchor, size.y, room.y);
    bounds = {room.x, top - size.y, 0, size.y};
    lines.clear();
    placed.clear();
    const std::u16string& all = shaped.rich.text;
    bool isFromRight = false; // the paragraph
    for (const TextLine& line : source) {
        const bool beginsParagraph = line.begin == 0 || all[line.begin - 1] == u'\n';
        if (shaped.bidirectional && beginsParagraph) {
            const std::size_t end = std::min(all.find(u'\n', line.begin), all.size());
            isFromRight = RunsFromRight({all.data() + line.begin, end - line.begin});
        }
        top -= (line.ascent + line.descent) * scale * (lines.empty() ? 1 : style.lineSpacing);
        const float x = LeftOf(style.align, room.x - line.width * scale);
        lines.push_back({line, std::uint32_t(placed.size()), 0, x, top + line.descent * scale});
        PlaceGlyphs(lines.back(), isFromRight);
        bounds.x = std::min(bounds.x, x);
        bounds.width = std::max(bounds.width, line.width * scale);
    }
}

namespace {

// The runs of a line, or parts of them, in the order of the text.
struct LinePieces {
    struct Piece {
        std::uint32_t run, first, end; // `first` and `end`: glyphs
    };
    std::vector<Piece> pieces;
    std::vector<UBiDiLevel> levels; // of each

    void Add(const Piece& piece, UBiDiLevel level) {
        pieces.push_back(piece);
        levels.push_back(level);
    }

    // Of the text from `begin` to `end`. Without a level, each run has its own.
    void Add(const ShapedText& shaped, std::size_t begin, std::size_t end, std::optional<UBiDiLevel> level) {
        auto run = std::ranges::upper_bound(shaped.runs, begin, {}, &ShapedRun::end);
        for (; run != shaped.runs.end() && run->begin < end; ++run) {
            const auto first = shaped.glyphs.begin() + run->firstGlyph, last = first + run->glyphCount;
            // Glyphs stand from left to right, so that clusters may come in either order.
            const auto glyphAt = [&](std::size_t cluster) {
                const bool isFromRight = run->RightToLeft();
                const auto found = std::partition_point(first, last, [&](const ShapedGlyph& glyph) {
                    return isFromRight ? glyph.cluster >= cluster : glyph.cluster < cluster;
                });
                return std::uint32_t(found - shaped.glyphs.begin());
            };
            std::uint32_t left = glyphAt(begin), right = glyphAt(end);
            if (run->RightToLeft()) std::swap(left, right);
            Add({std::uint32_t(run - shaped.runs.begin()), left, right}, level.value_or(run->level));
        }
    }

    // From left to right: those that read from right to left change places.
    std::vector<std::int32_t> Order() const {
        std::vector<std::int32_t> order(pieces.size());
        ubidi_reorderVisual(levels.data(), std::int32_t(levels.size()), order.data());
        return order;
    }
};

}

void TextLayout::PlaceGlyphs(PlacedLine& line, bool isFromRight) {
    const TextLine& text = line.line;
    const UBiDiLevel base = isFromRight ? 1 : 0;
    const std::size_t inkEnd = text.wrapped ? text.inkEnd : text.end;
    LinePieces parts;
    parts.Add(shaped, text.begin, inkEnd, std::nullopt);
    parts.Add(shaped, inkEnd, text.end, base); // blanks that hang over
    if (text.ellipsis) {
        const ShapedRun& run = *shaped.ellipsis; // Shorten has used it
        const auto behindLast = std::uint32_t(shaped.runs.size());
        parts.Add({behindLast, run.firstGlyph, run.firstGlyph + run.glyphCount}, base);
    }
    float x = line.x;
    if (isFromRight) // they lie to the left
        for (std::size_t i = inkEnd; i < text.end; i++) x -= std::max(shaped.advances[i], 0.f) * scale;
    for (std::int32_t index : parts.Order()) {
        const LinePieces::Piece& piece = parts.pieces[std::size_t(index)];
        for (std::uint32_t i = piece.first; i < piece.end; i++) {
            placed.push_back({i, piece.run, x});
            x += shaped.glyphs[i].advance * scale;
        }
    }
    line.count = std::uint32_t(placed.size()) - line.first;
}

void TextLayout::MakeQuads() {
    quads.clear();
    pictures.clear();
    isWaiting = false;
    glyphsRevision = Glyphs::Revision();
    // The shadow is that of the bare letters: a wider outline hides it.
    const bool isShadowSeen = std::abs(style.shadow) > style.outline;
    if (isShadowSeen) AddLayer({.down = style.shadow, .color = &style.outlineColor});
    if (style.outline > 0) AddLayer({.outline = style.outline, .color = &style.outlineColor});
    AddLayer({});
}

void TextLayout::AddLayer(const Layer& layer) {
    for (const PlacedLine& line : lines) {
        for (const Placed& place : std::span(placed).subspan(line.first, line.count)) {
            const ShapedRun& run = Run(place.run);
            if (run.sprite >= 0) {
                const bool isOfLetters = layer.color != nullptr;
                if (!isOfLetters) AddPicture(place, line);
                continue;
            }
            const Glyphs::Glyph* glyph = Glyphs::Find(run.font, shaped.glyphs[place.glyph].glyph);
            if (!glyph)
                isWaiting = true;
            else if (glyph->width > 0)
                quads.push_back(MakeQuad(place, line, *glyph, layer));
        }
    }
}

void TextLayout::AddPicture(const Placed& place, const PlacedLine& line) {
    const ShapedRun& run = Run(place.run);
    const float size = run.size * scale;
    const float width = shaped.glyphs[place.glyph].advance * scale, height = size * kInlinePictureHeight;
    const float capHeight = Fonts::Get(style.font).capHeight;
    pictures.push_back({shaped.rich.sprites[std::size_t(run.sprite)],
                        {place.x, line.baseline + (capHeight * size - height) / 2, width, height}});
}

TextQuad TextLayout::MakeQuad(const Placed& place, const PlacedLine& line, const Glyphs::Glyph& glyph,
                              const Layer& layer) const {
    const ShapedRun& run = Run(place.run);
    const ShapedGlyph& shape = shaped.glyphs[place.glyph];
    const float size = run.size * scale;
    const float pixel = size / kGlyphSize;
    TextQuad quad;
    quad.place.width = float(glyph.width) * pixel;
    quad.place.height = float(glyph.height) * pixel;
    // Counted from the baseline upwards.
    const float bottom = float(glyph.top - glyph.height) * pixel + shape.offset.y * scale;
    quad.place.x = place.x + shape.offset.x * scale + float(glyph.left) * pixel;
    quad.place.y = line.baseline + bottom - layer.down * scale;
    if (run.slanted) {
        quad.place.x += bottom * kSlant;
        quad.slant = quad.place.height * kSlant;
    }
    constexpr float kTexel = 1.f / Glyphs::kPageSize;
    quad.uv = {float(glyph.x) * kTexel, float(glyph.y) * kTexel, float(glyph.width) * kTexel,
               float(glyph.height) * kTexel};
    quad.page = glyph.page;
    const float outwards = layer.outline * scale / size + (run.widened ? kWiden : 0);
    quad.edge = std::int8_t(std::min(outwards * kGlyphSize / kGlyphSpread * 127 + 0.5f, 127.f));
    if (layer.color) {
        quad.top = *layer.color;
        quad.bottom = quad.top;
        return quad;
    }
    quad.top = SpanAt(shape.cluster).color.value_or(style.color);
    quad.bottom = quad.top;
    if (style.gradient) {
        const auto& [atCapitals, atBaseline] = *style.gradient;
        const float capitals = Fonts::Get(style.font).capHeight * size;
        quad.top = quad.top * Lerp(atBaseline, atCapitals, (bottom + quad.place.height) / capitals);
        quad.bottom = quad.bottom * Lerp(atBaseline, atCapitals, bottom / capitals);
    }
    return quad;
}

const ShapedRun& TextLayout::Run(std::uint32_t index) const {
    return index < shaped.runs.size() ? shaped.runs[index] : *shaped.ellipsis;
}

const TextSpan& TextLayout::SpanAt(std::size_t index) const {
    const auto next = std::ranges::upper_bound(shaped.rich.spans, index, {}, &TextSpan::begin);
    return *std::prev(next); // the first one begins at 0
}

Rect TextLayout::Bounds() { return Update(Stage::Lines).bounds; }
int TextLayout::LineCount() { return int(Update(Stage::Lines).lines.size()); }
float TextLayout::Scale() { return Update(Stage::Lines).scale; }
bool TextLayout::IsTruncated() { return Update(Stage::Lines).truncated; }
const std::vector<TextQuad>& TextLayout::Quads() { return Update(Stage::Quads).quads; }
const std::vector<TextPicture>& TextLayout::Pictures() { return Update(Stage::Quads).pictures; }

}
