#include "engine/text/Lines.h"

#include <unicode/ubrk.h>

namespace engine {
namespace {

bool IsBlank(char16_t c) { return c == u' ' || c == u'\u3000' || c == u'\u200b'; }

// Where lines may break, by the rules of the text's scripts; computed once a text.
const std::vector<bool>& FindBreaks(ShapedText& shaped) {
    std::vector<bool>& breaks = shaped.breaks;
    if (!breaks.empty()) return breaks;
    const std::u16string& text = shaped.rich.text;
    breaks.resize(text.size() + 1);
    UErrorCode error = U_ZERO_ERROR;
    static UBreakIterator* const iterator = ubrk_open(UBRK_LINE, "", nullptr, 0, &error);
    ubrk_setText(iterator, text.data(), std::int32_t(text.size()), &error);
    if (U_FAILURE(error)) return breaks;
    for (std::int32_t i = ubrk_first(iterator); i != UBRK_DONE; i = ubrk_next(iterator))
        breaks[std::size_t(i)] = true;
    return breaks;
}

void Measure(TextLine& line, const ShapedText& shaped, const TextStyle& style) {
    const std::vector<TextSpan>& spans = shaped.rich.spans;
    auto next = std::ranges::upper_bound(spans, line.begin, {}, &TextSpan::begin);
    float size = std::prev(next)->size;
    for (; next != spans.end() && next->begin < line.end; ++next) size = std::max(size, next->size);
    const Fonts::Face& face = Fonts::Get(style.font);
    line.ascent = face.ascent * size;
    line.descent = face.descent * size;
}

}

std::vector<TextLine> BreakLines(ShapedText& shaped, const TextStyle& style, float limit) {
    const std::u16string& text = shaped.rich.text;
    std::vector<TextLine> lines;
    for (std::size_t begin = 0;;) {
        TextLine line{begin};
        float width = 0, widthAtBreak = 0;
        std::size_t inkEnd = begin, lastBreak = begin, inkAtBreak = begin;
        std::size_t i = begin;
        for (; i < text.size() && text[i] != '\n'; i++) {
            if (shaped.advances[i] < 0) continue;
            if (limit < kUnlimited && i > begin && FindBreaks(shaped)[i]) {
                lastBreak = i;
                inkAtBreak = inkEnd;
                widthAtBreak = line.width;
            }
            width += shaped.advances[i];
            if (IsBlank(text[i])) continue;
            if (width > limit + kTolerance && i > begin) {
                line.wrapped = true;
                break;
            }
            line.width = width;
            inkEnd = i + 1;
        }
        line.end = i;
        line.inkEnd = inkEnd;
        if (line.wrapped && lastBreak > begin) {
            line.end = lastBreak;
            line.inkEnd = inkAtBreak;
            line.width = widthAtBreak;
        } else if (line.wrapped) {
            line.splitsWord = true;
        } else {
            line.inkEnd = line.end;
            line.width = width;
        }
        Measure(line, shaped, style);
        lines.push_back(line);
        if (line.wrapped)
            begin = line.end;
        else if (i < text.size())
            begin = i + 1;
        else
            return lines;
    }
}

Vec2 SizeOf(const std::vector<TextLine>& lines, const TextStyle& style) {
    Vec2 size;
    for (const TextLine& line : lines) {
        size.x = std::max(size.x, line.width);
        size.y += (line.ascent + line.descent) * (&line == &lines.front() ? 1 : style.lineSpacing);
    }
    return size;
}

void Shorten(TextLine& line, const ShapedText& shaped, float width) {
    const ShapedRun& ellipsis = *shaped.ellipsis;
    float ellipsisWidth = 0;
    for (std::uint32_t i = 0; i < ellipsis.glyphCount; i++)
        ellipsisWidth += shaped.glyphs[ellipsis.firstGlyph + i].advance;
    float used = 0;
    std::size_t i = line.begin, end = line.begin;
    line.width = 0;
    for (; i < line.inkEnd; i++) {
        float advance = std::max(shaped.advances[i], 0.f);
        if (used + advance + ellipsisWidth > width + kTolerance) break;
        used += advance;
        if (IsBlank(shaped.rich.text[i])) continue;
        end = i + 1;
        line.width = used;
    }
    line.end = line.inkEnd = end;
    line.width += ellipsisWidth;
    line.wrapped = false;
    line.ellipsis = true;
}

}
