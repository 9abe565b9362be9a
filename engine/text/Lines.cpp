#include "engine/text/Lines.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>

namespace engine {
namespace {

bool IsBlank(char16_t c) { return c == u' ' || c == u'\u3000' || c == u'\u200b'; }

bool IsChinese(char16_t c) { return u_hasBinaryProperty(UChar32(c), UCHAR_IDEOGRAPHIC); }

bool IsInChinese(const std::u16string& text, std::size_t at) {
    return at > 0 && IsChinese(text[at - 1]) && IsChinese(text[at]);
}

// Chinese may break between any two characters, but reads better when words stay whole, and so do a number or
// a class and what follows it. Not all words are known: single characters in a row may be one too.
void KeepChineseWords(const std::u16string& text, std::vector<bool>& breaks) {
    UErrorCode error = U_ZERO_ERROR;
    static UBreakIterator* const words = ubrk_open(UBRK_WORD, "zh", nullptr, 0, &error);
    ubrk_setText(words, text.data(), std::int32_t(text.size()), &error);
    if (U_FAILURE(error)) return;
    std::int32_t before = 0; // length of the last word
    bool isCount = false;    // it is a number or a letter
    for (std::int32_t begin = ubrk_first(words), end; (end = ubrk_next(words)) != UBRK_DONE; begin = end) {
        const bool isSingle = before == 1 && end - begin == 1;
        for (std::int32_t i = isSingle ? begin : begin + 1; i < end; i++)
            if (IsInChinese(text, std::size_t(i))) breaks[std::size_t(i)] = false;
        const std::size_t first = std::size_t(begin);
        const bool isNumber = ubrk_getRuleStatus(words) == UBRK_WORD_NUMBER;
        if ((isCount && IsChinese(text[first])) || (isNumber && first > 0 && text[first - 1] == u'第'))
            breaks[first] = false;
        before = end - begin;
        isCount = isNumber || (before == 1 && text[first] < 0x80 && u_isalpha(text[first]));
    }
}

// Where lines may break, by the rules of the text's scripts; computed once a text.
const std::vector<bool>& FindBreaks(ShapedText& shaped, const TextStyle& style) {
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
    if (style.markup) KeepChineseWords(text, breaks); // what players write stays as it is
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
        float width = 0;
        std::size_t inkEnd = begin;
        struct Stop {
            std::size_t at, inkEnd;
            float width;
        } word{begin, begin, 0}, character = word; // the last ones; the second where no word is short enough
        std::size_t i = begin;
        for (; i < text.size() && text[i] != '\n'; i++) {
            if (shaped.advances[i] < 0) continue;
            if (limit < kUnlimited && i > begin) {
                if (FindBreaks(shaped, style)[i])
                    word = {i, inkEnd, line.width};
                else if (IsInChinese(text, i))
                    character = {i, inkEnd, line.width};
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
        const Stop& stop = word.at > begin ? word : character;
        if (line.wrapped && stop.at > begin) {
            line.end = stop.at;
            line.inkEnd = stop.inkEnd;
            line.width = stop.width;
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
