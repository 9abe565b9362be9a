#include "engine/text/Lines.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>

namespace engine {
namespace {

constexpr float kTolerance = 0.05f;                    // lengths that differ by less are the same
constexpr float kShrinkStep = 0.05f, kSmallest = 0.5f; // scales

bool IsBlank(char16_t c) { return c == u' ' || c == u'\u3000' || c == u'\u200b'; }

bool IsChinese(char16_t c) { return u_hasBinaryProperty(UChar32(c), UCHAR_IDEOGRAPHIC); }

bool IsInChinese(const std::u16string& text, std::size_t at) {
    return at > 0 && IsChinese(text[at - 1]) && IsChinese(text[at]);
}

// Finds where the lines or words of a text begin. Null when the library lacks its rules.
template <UBreakIteratorType Kind> UBreakIterator* StartBreaks(const std::u16string& text) {
    constexpr const char* kLanguage = Kind == UBRK_WORD ? "zh" : ""; // words matter to Chinese only
    UErrorCode error = U_ZERO_ERROR;
    static UBreakIterator* const iterator = ubrk_open(Kind, kLanguage, nullptr, 0, &error);
    if (iterator) ubrk_setText(iterator, text.data(), std::int32_t(text.size()), &error);
    return U_SUCCESS(error) ? iterator : nullptr;
}

// Chinese may break between any two characters, but reads better when words stay whole. Numbers and single
// letters stay with the character that follows, such as in "3个", and numbers with a "第" before them.
void KeepChineseWords(const std::u16string& text, std::vector<bool>& breaks) {
    UBreakIterator* const iterator = StartBreaks<UBRK_WORD>(text);
    if (!iterator) return;
    struct Word {
        std::size_t begin = 0, end = 0;
        bool isNumber = false, isLetter = false;
        bool IsSingle() const { return end - begin == 1; }
    };
    Word before;
    for (auto end = ubrk_next(iterator); end != UBRK_DONE; end = ubrk_next(iterator)) {
        Word word{before.end, std::size_t(end)};
        const char16_t first = text[word.begin];
        word.isNumber = ubrk_getRuleStatus(iterator) == UBRK_WORD_NUMBER;
        word.isLetter = word.IsSingle() && first < 0x80 && u_isalpha(first);
        // Not all words are known: two single characters in a row may be one too.
        const bool mayGoOn = before.IsSingle() && word.IsSingle();
        for (std::size_t i = mayGoOn ? word.begin : word.begin + 1; i < word.end; i++)
            if (IsInChinese(text, i)) breaks[i] = false;
        const bool isCounted = (before.isNumber || before.isLetter) && IsChinese(first);
        const bool isOrdinal = word.isNumber && word.begin > 0 && text[word.begin - 1] == u'第';
        if (isCounted || isOrdinal) breaks[word.begin] = false;
        before = word;
    }
}

// Where lines may begin, by the rules of the text's scripts; found once for each text.
const std::vector<bool>& FindBreaks(ShapedText& shaped, const TextStyle& style) {
    std::vector<bool>& breaks = shaped.breaks;
    if (!breaks.empty()) return breaks;
    const std::u16string& text = shaped.rich.text;
    breaks.resize(text.size() + 1);
    UBreakIterator* const iterator = StartBreaks<UBRK_LINE>(text);
    if (!iterator) return breaks;
    for (auto i = ubrk_first(iterator); i != UBRK_DONE; i = ubrk_next(iterator))
        breaks[std::size_t(i)] = true;
    if (style.markup) KeepChineseWords(text, breaks); // what players write stays as it is
    return breaks;
}

// Its height, by the largest letters on it.
void Measure(TextLine& line, const ShapedText& shaped, const TextStyle& style) {
    const auto& spans = shaped.rich.spans;
    // Never the first one, which begins at 0.
    auto next = std::ranges::upper_bound(spans, line.begin, {}, &TextSpan::begin);
    float size = std::prev(next)->size;
    for (; next != spans.end() && next->begin < line.end; ++next) size = std::max(size, next->size);
    const Fonts::Face& face = Fonts::Get(style.font);
    line.ascent = face.ascent * size;
    line.descent = face.descent * size;
}

// The line that begins there: up to the line feed, or as much as fits. Without a limit, `breaks` isn't read.
TextLine LineFrom(std::size_t begin, const ShapedText& shaped, const std::vector<bool>& breaks, float limit) {
    const std::u16string& text = shaped.rich.text;
    TextLine line{.begin = begin, .end = begin, .inkEnd = begin};
    TextLine upToWord = line;      // as it was where it may end
    TextLine upToCharacter = line; // where it may end if no word is short enough
    float width = 0;               // with the blanks at its end
    std::size_t i = begin;
    for (; i < text.size() && text[i] != '\n'; i++) {
        if (shaped.ContinuesCluster(i)) continue;
        line.end = i;
        if (limit < kUnlimited && i > begin) {
            if (breaks[i])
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
    line.end = i; // blanks at the end of a paragraph count, as they are seen while somebody types
    line.inkEnd = i;
    line.width = width;
    return line;
}

std::vector<TextLine> BreakAt(const std::vector<bool>& breaks, const ShapedText& shaped,
                              const TextStyle& style, float limit) {
    std::vector<TextLine> lines;
    std::size_t begin = 0;
    while (true) {
        TextLine line = LineFrom(begin, shaped, breaks, limit);
        Measure(line, shaped, style);
        if (!lines.empty()) line.spacing = style.lineSpacing;
        lines.push_back(line);
        if (!line.wrapped && line.end == shaped.rich.text.size()) return lines;
        begin = line.wrapped ? line.end : line.end + 1; // after the line feed
    }
}

// Ends the line with the style's ellipsis.
void Shorten(TextLine& line, const ShapedText& shaped, float width) {
    const ShapedRun& ellipsis = shaped.runs.back();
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

// Ends Chinese lines where phrases do, if that takes no more of them. Else nothing changes.
bool BreakAtPhrases(ShapedText& shaped, const TextStyle& style, float width, std::vector<TextLine>& lines) {
    constexpr std::u16string_view kEndsOfPhrases = u"，。！？；：";
    std::vector<bool> breaks = FindBreaks(shaped, style);
    for (std::size_t i = 1; i < breaks.size(); i++)
        if (kEndsOfPhrases.find(shaped.rich.text[i - 1]) == kEndsOfPhrases.npos) breaks[i] = false;
    std::vector<TextLine> phrases = BreakAt(breaks, shaped, style, width);
    const auto endsWell = [&](const TextLine& line) { return !line.wrapped || breaks[line.end]; };
    const bool fits = phrases.size() == lines.size() && std::ranges::all_of(phrases, endsWell);
    if (fits) lines = std::move(phrases);
    return fits;
}

// Makes centred lines alike, and leaves no last line with next to nothing, such as half a word of Chinese.
// What players write stays as they have seen it while they did.
void Balance(std::vector<TextLine>& lines, ShapedText& shaped, const TextStyle& style, float width) {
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
void Cut(FittedText& text, const ShapedText& shaped, const TextStyle& style, Vec2 room) {
    std::vector<TextLine>& lines = text.lines; // at least one stays
    const std::size_t all = lines.size();
    if (style.maxLines > 0) lines.resize(std::min(all, std::size_t(style.maxLines)));
    const auto isTooHigh = [&] { return SizeOf(lines).y * text.scale > room.y + kTolerance; };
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

}

std::vector<TextLine> BreakLines(ShapedText& shaped, const TextStyle& style, float width) {
    if (width < kUnlimited) FindBreaks(shaped, style);
    return BreakAt(shaped.breaks, shaped, style, width);
}

Vec2 SizeOf(const std::vector<TextLine>& lines) {
    Vec2 size;
    for (const TextLine& line : lines) {
        size.x = std::max(size.x, line.width);
        size.y += (line.ascent + line.descent) * line.spacing;
    }
    return size;
}

// A text that doesn't wrap shrinks at once to what fits. One that wraps is broken anew at each smaller scale;
// with TextWrap::Late it begins as if it didn't.
FittedText FitText(ShapedText& shaped, const TextStyle& style, Vec2 room) {
    FittedText out;
    Vec2 size; // before it is scaled
    const Vec2 limit{room.x > 0 ? room.x : kUnlimited, room.y > 0 ? room.y : kUnlimited};
    const auto breakAt = [&](float width) {
        out.lines = BreakLines(shaped, style, width);
        size = SizeOf(out.lines);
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
    if (style.wrap == TextWrap::Words) {
        breakAt(limit.x);
    } else {
        breakAt(kUnlimited);
        if (!fits())
            out.scale = std::clamp(std::min(limit.x / size.x, limit.y / size.y), style.minScale, 1.f);
    }
    if (style.wrap != TextWrap::None) {
        const bool isTooWide = size.x * out.scale > limit.x + kTolerance;
        if (style.wrap == TextWrap::Late && isTooWide) breakAt(limit.x / out.scale);
        shrinkTo(style.minScale);
        // Rather small than over the edge or with a number in two.
        if (style.minScale < 1 && !style.ellipsis) shrinkTo(kSmallest);
        if (!style.ellipsis) Balance(out.lines, shaped, style, limit.x / out.scale);
    }
    Cut(out, shaped, style, limit);
    return out;
}

}
