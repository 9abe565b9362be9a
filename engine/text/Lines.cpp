#include "engine/text/Lines.h"

#include "engine/base/Guard.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>

namespace engine {
namespace {

bool IsBlank(char16_t c) { return c == u' ' || c == u'\u3000' || c == u'\u200b'; }

bool IsChinese(char16_t c) { return u_hasBinaryProperty(UChar32(c), UCHAR_IDEOGRAPHIC); }

bool IsInChinese(const std::u16string& text, std::size_t at) {
    return at > 0 && IsChinese(text[at - 1]) && IsChinese(text[at]);
}

// Chinese may break between any two characters, but reads better when words stay whole. Numbers and single
// letters stay with the character that follows, such as in "3个", and numbers with a "第" before them.
void KeepChineseWords(const std::u16string& text, std::vector<bool>& breaks) {
    UErrorCode error = U_ZERO_ERROR;
    static UBreakIterator* const words = ubrk_open(UBRK_WORD, "zh", nullptr, 0, &error);
    ubrk_setText(words, text.data(), std::int32_t(text.size()), &error);
    if (U_FAILURE(error)) return;
    std::int32_t lengthBefore = 0; // of the word before this one
    bool isNumberOrLetterBefore = false;
    std::int32_t begin = ubrk_first(words);
    for (std::int32_t end = ubrk_next(words); end != UBRK_DONE; end = ubrk_next(words)) {
        const std::int32_t length = end - begin;
        // Not all words are known: two single characters in a row may be one too.
        const bool mayGoOn = lengthBefore == 1 && length == 1;
        for (std::int32_t i = mayGoOn ? begin : begin + 1; i < end; i++)
            if (IsInChinese(text, std::size_t(i))) breaks[std::size_t(i)] = false;
        const std::size_t first = std::size_t(begin);
        const bool isNumber = ubrk_getRuleStatus(words) == UBRK_WORD_NUMBER;
        const bool isCounted = isNumberOrLetterBefore && IsChinese(text[first]);
        const bool isOrdinal = isNumber && first > 0 && text[first - 1] == u'第';
        if (isCounted || isOrdinal) breaks[first] = false;
        const bool isLetter = length == 1 && text[first] < 0x80 && u_isalpha(text[first]);
        isNumberOrLetterBefore = isNumber || isLetter;
        lengthBefore = length;
        begin = end;
    }
}

// Where lines may begin, by the rules of the text's scripts; found once for each text.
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

// Its height, by the largest letters on it.
void Measure(TextLine& line, const ShapedText& shaped, const TextStyle& style) {
    const std::vector<TextSpan>& spans = shaped.rich.spans;
    // Never the first one, which begins at 0.
    auto next = std::ranges::upper_bound(spans, line.begin, {}, &TextSpan::begin);
    float size = std::prev(next)->size;
    for (; next != spans.end() && next->begin < line.end; ++next) size = std::max(size, next->size);
    const Fonts::Face& face = Fonts::Get(style.font);
    line.ascent = face.ascent * size;
    line.descent = face.descent * size;
}

// The line that begins there: up to the line feed, or as much as fits.
TextLine LineFrom(std::size_t begin, ShapedText& shaped, const TextStyle& style, float limit) {
    const std::u16string& text = shaped.rich.text;
    TextLine line{.begin = begin, .end = begin, .inkEnd = begin};
    TextLine upToWord = line;      // as it was where it may end
    TextLine upToCharacter = line; // where it may end if no word is short enough
    float width = 0;               // with the blanks at its end
    std::size_t i = begin;
    for (; i < text.size() && text[i] != '\n'; i++) {
        if (shaped.advances[i] < 0) continue; // belongs to the character before
        line.end = i;
        if (limit < kUnlimited && i > begin) {
            if (FindBreaks(shaped, style)[i])
                upToWord = line;
            else if (IsInChinese(text, i))
                upToCharacter = line;
        }
        width += shaped.advances[i];
        if (IsBlank(text[i])) continue;
        if (width > limit + kTolerance && i > begin) {
            if (upToWord.end > begin)
                line = upToWord;
            else if (upToCharacter.end > begin)
                line = upToCharacter;
            else
                line.splitsWord = true;
            line.wrapped = true;
            return line;
        }
        line.width = width;
        line.inkEnd = i + 1;
    }
    line.end = i;
    line.inkEnd = i;
    line.width = width;
    return line;
}

}

std::vector<TextLine> BreakLines(ShapedText& shaped, const TextStyle& style, float limit) {
    std::vector<TextLine> lines;
    std::size_t begin = 0;
    while (true) {
        TextLine line = LineFrom(begin, shaped, style, limit);
        Measure(line, shaped, style);
        lines.push_back(line);
        if (!line.wrapped && line.end == shaped.rich.text.size()) return lines;
        begin = line.wrapped ? line.end : line.end + 1; // after the line feed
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
    if (!shaped.ellipsis) throw Fault("the text was shaped without an ellipsis");
    const ShapedRun& ellipsis = *shaped.ellipsis;
    float ellipsisWidth = 0;
    for (std::uint32_t i = 0; i < ellipsis.glyphCount; i++)
        ellipsisWidth += shaped.glyphs[ellipsis.firstGlyph + i].advance;
    float used = 0; // with the blanks at the end
    line.end = line.begin;
    line.width = 0;
    for (std::size_t i = line.begin; i < line.inkEnd; i++) {
        const float advance = std::max(shaped.advances[i], 0.f);
        if (used + advance + ellipsisWidth > width + kTolerance) break;
        used += advance;
        if (IsBlank(shaped.rich.text[i])) continue;
        line.end = i + 1;
        line.width = used;
    }
    line.inkEnd = line.end;
    line.width += ellipsisWidth;
    line.wrapped = false;
    line.ellipsis = true;
}

}
