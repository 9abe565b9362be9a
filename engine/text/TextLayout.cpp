#include "engine/text/TextLayout.h"
#include "engine/text/GlyphAtlas.h"

#include <unicode/ubidi.h>

#include <tuple>

namespace engine {
namespace {

constexpr float kShrinkStep = 0.05f, kSmallest = 0.5f;
constexpr float kSlant = 0.2f;
// Stand-ins come in one weight, lighter than the heavy fonts: this much more on each side, in em.
constexpr float kWiden = 0.02f;

auto ShapingPart(const TextStyle& s) {
    return std::tie(s.font, s.size, s.letterSpacing, s.ellipsis, s.markup);
}
auto LinesPart(const TextStyle& s) {
    return std::tie(s.lineSpacing, s.align, s.anchor, s.wrap, s.minScale, s.maxLines);
}

Color Extrapolate(const std::pair<Color, Color>& topAndBottom, float height) {
    return Lerp(topAndBottom.second, topAndBottom.first, height);
}

}

void TextLayout::SetText(std::string_view value) {
    if (text == value) return;
    text = value;
    Need(Stage::Shape);
}

void TextLayout::SetStyle(const TextStyle& value) {
    if (style == value) return;
    if (ShapingPart(style) != ShapingPart(value))
        Need(Stage::Shape);
    else if (LinesPart(style) != LinesPart(value))
        Need(Stage::Lines);
    else
        Need(Stage::Quads);
    style = value;
}

void TextLayout::SetBox(Vec2 size) {
    if (box == size) return;
    box = size;
    Need(Stage::Lines);
}

void TextLayout::Update(Stage upTo) {
    if (fontsRevision != Fonts::Revision()) Need(Stage::Shape);
    if (waiting && glyphsRevision != Glyphs::Revision()) Need(Stage::Quads);
    if (stale == Stage::Shape && upTo >= Stage::Shape) {
        fontsRevision = Fonts::Revision();
        shaped = Shape(text, style);
        stale = Stage::Lines;
    }
    if (stale == Stage::Lines && upTo >= Stage::Lines) {
        Fitted fitted = Fit(box);
        scale = fitted.scale;
        truncated = fitted.truncated;
        Place(fitted.lines);
        stale = Stage::Quads;
    }
    if (stale == Stage::Quads && upTo >= Stage::Quads) {
        MakeQuads();
        stale = Stage::Done;
    }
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

TextLayout::Fitted TextLayout::Fit(Vec2 room) {
    Fitted out;
    Vec2 size, limit{room.x > 0 ? room.x : kUnlimited, room.y > 0 ? room.y : kUnlimited};
    auto breakAt = [&](float width) {
        out.lines = BreakLines(shaped, style, width);
        size = SizeOf(out.lines, style);
    };
    auto fits = [&] {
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

// Ends Chinese lines where phrases do, if that takes no more of them.
static bool BreakAtPhrases(ShapedText& shaped, const TextStyle& style, float width,
                           std::vector<TextLine>& lines) {
    const std::u16string& text = shaped.rich.text;
    const std::vector<bool> all = shaped.breaks;
    for (std::size_t i = 1; i < all.size(); i++)
        if (std::u16string_view(u"，。！？；：").find(text[i - 1]) == std::u16string_view::npos)
            shaped.breaks[i] = false;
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
    float tooNarrow = width / 2, narrowest = width;
    for (int step = 0; step < kSteps; step++) {
        const float middle = (tooNarrow + narrowest) / 2;
        std::vector<TextLine> narrower = BreakLines(shaped, style, middle);
        const bool fits = narrower.size() == count && std::ranges::none_of(narrower, &TextLine::splitsWord);
        (fits ? narrowest : tooNarrow) = middle;
        if (fits) lines = std::move(narrower);
    }
}

void TextLayout::Cut(Fitted& text, Vec2 room) {
    std::vector<TextLine>& lines = text.lines;
    std::size_t all = lines.size();
    if (style.maxLines > 0) lines.resize(std::min(all, std::size_t(style.maxLines)));
    if (style.ellipsis) {
        float height = 0;
        const auto isBelow = [&](const TextLine& line) {
            const bool isFirst = &line == &lines.front();
            height += (line.ascent + line.descent) * (isFirst ? 1 : style.lineSpacing);
            return !isFirst && height * text.scale > room.y + kTolerance;
        };
        lines.erase(std::ranges::find_if(lines, isBelow), lines.end());
    }
    text.truncated = lines.size() < all;
    if (!style.ellipsis) return;
    float width = room.x / text.scale;
    if (text.truncated) Shorten(lines.back(), shaped, width);
    for (TextLine& line : lines) {
        if (line.width <= width + kTolerance) continue;
        Shorten(line, shaped, width);
        text.truncated = true;
    }
}

void TextLayout::Place(const std::vector<TextLine>& source) {
    Vec2 size = SizeOf(source, style) * scale;
    Vec2 room{box.x > 0 ? box.x : size.x, box.y > 0 ? box.y : size.y};
    float top = style.anchor == TextAnchor::Top      ? room.y
                : style.anchor == TextAnchor::Bottom ? size.y
                                                     : (room.y + size.y) / 2;
    bounds = {room.x, top - size.y, 0, size.y};
    lines.clear();
    placed.clear();
    const std::u16string& all = shaped.rich.text;
    bool isFromRight = false; // the paragraph
    for (const TextLine& line : source) {
        if (shaped.bidirectional && (line.begin == 0 || all[line.begin - 1] == u'\n')) {
            const std::size_t end = std::min(all.find(u'\n', line.begin), all.size());
            isFromRight = RunsFromRight({all.data() + line.begin, end - line.begin});
        }
        top -= (line.ascent + line.descent) * scale * (lines.empty() ? 1 : style.lineSpacing);
        float spare = room.x - line.width * scale;
        float x = style.align == TextAlign::Left ? 0 : style.align == TextAlign::Right ? spare : spare / 2;
        PlacedLine& added = lines.emplace_back(
            PlacedLine{line, std::uint32_t(placed.size()), 0, x, top + line.descent * scale});
        PlaceGlyphs(added, isFromRight);
        bounds.x = std::min(bounds.x, x);
        bounds.width = std::max(bounds.width, line.width * scale);
    }
}

// Runs that read from right to left change places, as the levels of the bidirectional algorithm say.
void TextLayout::PlaceGlyphs(PlacedLine& line, bool isFromRight) {
    struct Piece {
        std::uint32_t run, first, last;
    };
    std::vector<Piece> pieces;
    std::vector<UBiDiLevel> levels;
    const UBiDiLevel base = isFromRight;
    auto add = [&](std::size_t begin, std::size_t end, bool atBase) {
        auto run = std::ranges::upper_bound(shaped.runs, begin, {}, &ShapedRun::end);
        for (; run != shaped.runs.end() && run->begin < end; ++run) {
            auto first = shaped.glyphs.begin() + run->firstGlyph, last = first + run->glyphCount;
            auto from = [&](std::size_t cluster) {
                return run->RightToLeft()
                           ? std::partition_point(first, last, [&](auto& g) { return g.cluster >= cluster; })
                           : std::partition_point(first, last, [&](auto& g) { return g.cluster < cluster; });
            };
            auto a = from(begin), b = from(end);
            if (run->RightToLeft()) std::swap(a, b);
            pieces.push_back({std::uint32_t(run - shaped.runs.begin()),
                              std::uint32_t(a - shaped.glyphs.begin()),
                              std::uint32_t(b - shaped.glyphs.begin())});
            levels.push_back(atBase ? base : run->level);
        }
    };
    std::size_t inkEnd = line.line.wrapped ? line.line.inkEnd : line.line.end;
    add(line.line.begin, inkEnd, false);
    add(inkEnd, line.line.end, true);
    if (line.line.ellipsis) {
        const ShapedRun& run = *shaped.ellipsis;
        pieces.push_back(
            {std::uint32_t(shaped.runs.size()), run.firstGlyph, run.firstGlyph + run.glyphCount});
        levels.push_back(base);
    }

    std::vector<std::int32_t> order(pieces.size());
    ubidi_reorderVisual(levels.data(), std::int32_t(levels.size()), order.data());
    float x = line.x;
    if (base) // blanks that hang over lie to the left
        for (std::size_t i = inkEnd; i < line.line.end; i++) x -= std::max(shaped.advances[i], 0.f) * scale;
    for (std::int32_t index : order) {
        const Piece& piece = pieces[std::size_t(index)];
        for (std::uint32_t i = piece.first; i < piece.last; i++) {
            placed.push_back({i, piece.run, x});
            x += shaped.glyphs[i].advance * scale;
        }
    }
    line.count = std::uint32_t(placed.size()) - line.first;
}

void TextLayout::MakeQuads() {
    quads.clear();
    pictures.clear();
    waiting = false;
    glyphsRevision = Glyphs::Revision();
    // That of the bare letters: a wider outline hides it.
    if (std::abs(style.shadow) > style.outline) AddLayer(0, style.shadow, &style.outlineColor);
    if (style.outline > 0) AddLayer(style.outline, 0, &style.outlineColor);
    AddLayer(0, 0, nullptr);
}

void TextLayout::AddLayer(float outline, float down, const Color* color) {
    for (const PlacedLine& line : lines) {
        for (const Placed& place : std::span(placed).subspan(line.first, line.count)) {
            const ShapedRun& run = Run(place.run);
            const ShapedGlyph& shape = shaped.glyphs[place.glyph];
            float size = run.size * scale;
            if (run.sprite >= 0) {
                if (color) continue;
                const Fonts::Face& face = Fonts::Get(style.font);
                float width = shape.advance * scale, height = size * kInlinePictureHeight;
                pictures.push_back(
                    {shaped.rich.sprites[std::size_t(run.sprite)],
                     {place.x, line.baseline + (face.capHeight * size - height) / 2, width, height}});
                continue;
            }
            const Glyphs::Glyph* glyph = Glyphs::Find(run.font, shape.glyph);
            if (!glyph) waiting = true;
            if (!glyph || !glyph->width) continue;

            float pixel = size / kGlyphSize;
            TextQuad quad;
            quad.place.width = float(glyph->width) * pixel;
            quad.place.height = float(glyph->height) * pixel;
            float bottom =
                float(glyph->top - glyph->height) * pixel + shape.offset.y * scale; // above the baseline
            quad.place.x = place.x + shape.offset.x * scale + float(glyph->left) * pixel;
            quad.place.y = line.baseline + bottom - down * scale;
            if (run.slanted) {
                quad.place.x += bottom * kSlant;
                quad.slant = quad.place.height * kSlant;
            }
            constexpr float kTexel = 1.f / Glyphs::kPageSize;
            quad.uv = {float(glyph->x) * kTexel, float(glyph->y) * kTexel, float(glyph->width) * kTexel,
                       float(glyph->height) * kTexel};
            quad.page = glyph->page;
            float outwards = outline * scale / size + (run.widened ? kWiden : 0);
            quad.edge = std::int8_t(std::min(outwards * kGlyphSize / kGlyphSpread * 127 + 0.5f, 127.f));
            if (color) {
                quad.top = quad.bottom = *color;
            } else {
                quad.top = quad.bottom = SpanAt(shape.cluster).color.value_or(style.color);
                if (style.gradient) {
                    float capitals = Fonts::Get(style.font).capHeight * size;
                    quad.top =
                        quad.top * Extrapolate(*style.gradient, (bottom + quad.place.height) / capitals);
                    quad.bottom = quad.bottom * Extrapolate(*style.gradient, bottom / capitals);
                }
            }
            quads.push_back(quad);
        }
    }
}

const ShapedRun& TextLayout::Run(std::uint32_t index) const {
    return index < shaped.runs.size() ? shaped.runs[index] : *shaped.ellipsis;
}

const TextSpan& TextLayout::SpanAt(std::size_t index) const {
    return *std::prev(std::ranges::upper_bound(shaped.rich.spans, index, {}, &TextSpan::begin));
}

Rect TextLayout::Bounds() {
    Update(Stage::Lines);
    return bounds;
}

int TextLayout::LineCount() {
    Update(Stage::Lines);
    return int(lines.size());
}

float TextLayout::Scale() {
    Update(Stage::Lines);
    return scale;
}

bool TextLayout::IsTruncated() {
    Update(Stage::Lines);
    return truncated;
}

const std::vector<TextQuad>& TextLayout::Quads() {
    Update(Stage::Quads);
    return quads;
}

const std::vector<TextPicture>& TextLayout::Pictures() {
    Update(Stage::Quads);
    return pictures;
}

}
