/*
 * Lays a text out and keeps the result, doing the work in stages when it is asked for: glyphs,
 * then lines with a place for each glyph, then quads to draw. Setters name the earliest stage that
 * their change touches, and the getters call Update up to the stage they read, so several changes
 * in a row cost one pass. `next` holds the first stage still to be done. Glyphs that can't be
 * found yet are left out of the quads, which are made again once the glyphs' revision has changed.
 */
#include "engine/text/TextLayout.h"

#include "engine/text/GlyphAtlas.h"

#include <unicode/ubidi.h>

namespace engine {

constexpr float kSlant = 0.2f; // to the right, for each unit up
// Stand-ins come in one weight, lighter than the heavy fonts: this much more on each side, in em.
constexpr float kWiden = 0.02f;

void TextLayout::SetText(std::string_view value) {
    if (text == value) return;
    text = value;
    DoAgainFrom(Stage::Shape);
}

void TextLayout::SetStyle(const TextStyle& value) {
    if (style == value) return;
    // These only matter to drawing.
    style.color = value.color;
    style.gradient = value.gradient;
    style.outline = value.outline;
    style.shadow = value.shadow;
    style.outlineColor = value.outlineColor;
    // By now the fields that matter to drawing alone are equal. Any difference that is left
    // touches the glyphs or lines, so the comparison has to come after the copies above.
    DoAgainFrom(style == value ? Stage::Quads : Stage::Shape);
    style = value;
}

void TextLayout::SetBox(Vec2 size) {
    if (box == size) return;
    box = size;
    // Shaping doesn't look at the box, so the glyphs are kept.
    DoAgainFrom(Stage::Lines);
}

const TextLayout& TextLayout::Update(Stage upTo) {
    if (fontsRevision != Fonts::Revision()) DoAgainFrom(Stage::Shape);
    // The atlas matters here only while a glyph was missing when the quads were made.
    if (isWaiting && glyphsRevision != Glyphs::Revision()) DoAgainFrom(Stage::Quads);
    // Each block moves `next` on to the following one, so a text that needs shaping can pass
    // through all three in one call, or stop after the stage asked for.
    if (next == Stage::Shape && upTo >= Stage::Shape) {
        // Noted before shaping, so that a change of the fonts during it is noticed by the next
        // Update.
        fontsRevision = Fonts::Revision();
        shaped = Shape(text, style);
        next = Stage::Lines;
    }
    if (next == Stage::Lines && upTo >= Stage::Lines) {
        const FittedText fitted = FitText(shaped, style, box);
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
    // Works on lines of its own and leaves `lines` and `scale` alone, so asking for a size doesn't
    // disturb the layout.
    return SizeOf(BreakLines(shaped, style)).x;
}

float TextLayout::PreferredHeight(float width) {
    Update(Stage::Shape);
    const FittedText fitted = FitText(shaped, style, {width, 0});
    return SizeOf(fitted.lines).y * fitted.scale;
}

// The upper edge of the text, of this height, in a box.
static float TopOf(TextAnchor anchor, float height, float room) {
    // Heights count from the box's lower edge. With a room of 100 and a text of 40, the middle
    // gives 70, which leaves 30 above and 30 below.
    if (anchor == TextAnchor::Top) return room;
    return anchor == TextAnchor::Middle ? (room + height) / 2 : height;
}

static float LeftOf(TextAlign align, float spare) {
    // `spare` is negative for a line wider than the room: at -20, a centred line begins at -10 and
    // sticks out equally on both sides.
    if (align == TextAlign::Left) return 0;
    return align == TextAlign::Center ? spare / 2 : spare;
}

void TextLayout::Place(const std::vector<TextLine>& source) {
    const Vec2 size = SizeOf(source) * scale;
    // A side of the box that is zero or less sets no limit, and the text's own size takes its
    // place.
    const Vec2 room{box.x > 0 ? box.x : size.x, box.y > 0 ? box.y : size.y};
    float top = TopOf(style.anchor, size.y, room.y);
    // Begins at the right edge without a width; the loop then widens it line by line.
    bounds = {room.x, top - size.y, 0, size.y};
    lines.clear();
    placed.clear();
    const std::u16string& all = shaped.rich.text;
    bool isFromRight = false; // the paragraph
    for (const TextLine& line : source) {
        // Lines that merely wrapped keep the direction found for their paragraph. The test for 0
        // comes first, as there is no letter before it.
        const bool beginsParagraph = line.begin == 0 || all[line.begin - 1] == u'\n';
        if (shaped.bidirectional && beginsParagraph) {
            const std::size_t end = std::min(all.find(u'\n', line.begin), all.size());
            isFromRight = RunsFromRight({all.data() + line.begin, end - line.begin});
        }
        // `top` becomes the line's lower edge, so extra spacing lies above the letters. With
        // ascent 24, descent 6, spacing 1.5 and scale 1 it goes down by 45, and the baseline is 6
        // above it.
        top -= (line.ascent + line.descent) * scale * line.spacing;
        const float x = LeftOf(style.align, room.x - line.width * scale);
        // The count is 0 until PlaceGlyphs has added the line's glyphs and filled it in.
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

    // Of the text from `begin` to `end`. Without a level, each run has its own.
    void Add(const ShapedText& shaped, std::size_t begin, std::size_t end, std::optional<UBiDiLevel> level) {
        // Finds the first run that ends behind `begin`; this relies on the runs being in the order
        // of the text.
        auto run = std::ranges::upper_bound(shaped.runs, begin, {}, &ShapedRun::end);
        for (; run != shaped.runs.end() && run->begin < end; ++run) {
            const auto first = shaped.glyphs.begin() + run->firstGlyph, last = first + run->glyphCount;
            // Glyphs stand from left to right, so that clusters may come in either order.
            const auto glyphAt = [&](std::size_t cluster) {
                const bool isFromRight = run->RightToLeft();
                // Clusters fall within a run from right to left. With 5 4 3 2 and the text from 3
                // to 5, the two searches give places 3 and 1; swapped, they hold the glyphs of 4
                // and 3.
                const auto found = std::partition_point(first, last, [&](const ShapedGlyph& glyph) {
                    return isFromRight ? glyph.cluster >= cluster : glyph.cluster < cluster;
                });
                return std::uint32_t(found - shaped.glyphs.begin());
            };
            std::uint32_t left = glyphAt(begin), right = glyphAt(end);
            if (run->RightToLeft()) std::swap(left, right);
            pieces.push_back({std::uint32_t(run - shaped.runs.begin()), left, right});
            levels.push_back(level.value_or(run->level));
        }
    }
};

}

void TextLayout::PlaceGlyphs(PlacedLine& line, bool isFromRight) {
    const TextLine& text = line.line;
    const UBiDiLevel base = isFromRight ? 1 : 0;
    const std::size_t inkEnd = text.wrapped ? text.inkEnd : text.end;
    LinePieces parts;
    parts.Add(shaped, text.begin, inkEnd, std::nullopt);
    // With the paragraph's own level, these blanks go to the outer end of the line, whatever the
    // direction of the word before them.
    parts.Add(shaped, inkEnd, text.end, base); // blanks that hang over
    const std::size_t length = shaped.rich.text.size();
    if (text.ellipsis) parts.Add(shaped, length, length + 1, base);
    float x = line.x;
    if (isFromRight) // they lie to the left
        for (std::size_t i = inkEnd; i < text.end; i++) x -= std::max(shaped.advances[i], 0.f) * scale;
    std::vector<std::int32_t> order(parts.pieces.size()); // from left to right
    // Turns stretches of higher levels around: levels 0 1 1 0 give the order 0 2 1 3. Glyphs
    // inside a piece already stand from left to right, so the loop below takes them as they are.
    ubidi_reorderVisual(parts.levels.data(), std::int32_t(order.size()), order.data());
    for (std::int32_t index : order) {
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
    // Noted before any glyph is looked up, so that a change during the work still leads to new
    // quads if one was missing.
    glyphsRevision = Glyphs::Revision();
    // The shadow is that of the bare letters: a wider outline hides it.
    const bool isShadowSeen = std::abs(style.shadow) > style.outline;
    // The layers go from back to front: shadow, outline, then the letters with their own colours.
    if (isShadowSeen) AddLayer({.down = style.shadow, .color = &style.outlineColor});
    if (style.outline > 0) AddLayer({.outline = style.outline, .color = &style.outlineColor});
    AddLayer({});
}

void TextLayout::AddLayer(const Layer& layer) {
    for (const PlacedLine& line : lines) {
        for (const Placed& place : std::span(placed).subspan(line.first, line.count)) {
            const ShapedRun& run = shaped.runs[place.run];
            if (run.sprite >= 0) {
                // Pictures come with the letters' layer alone, once and without shadow or outline.
                const bool isOfLetters = layer.color != nullptr;
                if (!isOfLetters) AddPicture(place, line);
                continue;
            }
            const Glyphs::Glyph* glyph = Glyphs::Find(run.font, shaped.glyphs[place.glyph].glyph);
            // No glyph means that it isn't there yet, while one without width, such as a blank,
            // needs no quad and no waiting.
            if (!glyph)
                isWaiting = true;
            else if (glyph->width > 0)
                quads.push_back(MakeQuad(place, line, *glyph, layer));
        }
    }
}

void TextLayout::AddPicture(const Placed& place, const PlacedLine& line) {
    const ShapedRun& run = shaped.runs[place.run];
    const float size = run.size * scale;
    const float width = shaped.glyphs[place.glyph].advance * scale, height = size * kInlinePictureHeight;
    const float capHeight = Fonts::Get(style.font).capHeight;
    // Centred on the height of the capitals. If that is 0.7 em, at size 40 they are 28 high and
    // the picture 46, so it reaches 9 below the baseline and 9 above the capitals.
    pictures.push_back({shaped.rich.sprites[std::size_t(run.sprite)],
                        {place.x, line.baseline + (capHeight * size - height) / 2, width, height}});
}

TextQuad TextLayout::MakeQuad(const Placed& place, const PlacedLine& line, const Glyphs::Glyph& glyph,
                              const Layer& layer) const {
    const ShapedRun& run = shaped.runs[place.run];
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
    // The shift grows with the height above the baseline, so parts below it move left: a lower
    // edge at -10 moves by -2. For a quad 40 high, the upper edge leans a further 8.
    if (run.slanted) {
        quad.place.x += bottom * kSlant;
        quad.slant = quad.place.height * kSlant;
    }
    constexpr float kTexel = 1.f / Glyphs::kPageSize;
    quad.uv = {float(glyph.x) * kTexel, float(glyph.y) * kTexel, float(glyph.width) * kTexel,
               float(glyph.height) * kTexel};
    quad.page = glyph.page;
    const float outwards = layer.outline * scale / size + (run.widened ? kWiden : 0);
    // The outline is turned into em and then into a share of the glyph's spread, of which the
    // whole is 127. The half rounds to the nearest step, and the limit keeps a wide outline within
    // eight bits.
    quad.edge = std::int8_t(std::min(outwards * kGlyphSize / kGlyphSpread * 127 + 0.5f, 127.f));
    // Shadow and outline have one colour throughout; tags and the gradient don't touch them.
    if (layer.color) {
        quad.top = *layer.color;
        quad.bottom = quad.top;
        return quad;
    }
    // The ellipsis lies behind the text, so SpanAt gives it the colour of the last span.
    quad.top = SpanAt(shape.cluster).color.value_or(style.color);
    quad.bottom = quad.top;
    const float capitals = Fonts::Get(style.font).capHeight * size;
    if (style.gradient && capitals > 0) { // a stranger's font may have none
        const auto& [atCapitals, atBaseline] = *style.gradient;
        // The gradient runs from the baseline to the top of the capitals, not over the single
        // glyph, so letters of different height match. An upper edge at half that height gets the
        // colour halfway between.
        quad.top = quad.top * Lerp(atBaseline, atCapitals, (bottom + quad.place.height) / capitals);
        quad.bottom = quad.bottom * Lerp(atBaseline, atCapitals, bottom / capitals);
    }
    return quad;
}

const TextSpan& TextLayout::SpanAt(std::size_t index) const {
    const auto next = std::ranges::upper_bound(shaped.rich.spans, index, {}, &TextSpan::begin);
    return *std::prev(next); // the first one begins at 0
}

Rect TextLayout::Bounds() { return Update(Stage::Lines).bounds; }
int TextLayout::LineCount() { return int(Update(Stage::Lines).lines.size()); }
float TextLayout::Scale() { return Update(Stage::Lines).scale; }
bool TextLayout::IsTruncated() { return Update(Stage::Lines).truncated; }
// Refers to the member itself, so its contents change when a later Update makes the quads again.
const std::vector<TextQuad>& TextLayout::Quads() { return Update(Stage::Quads).quads; }
const std::vector<TextPicture>& TextLayout::Pictures() { return Update(Stage::Quads).pictures; }

}
