#include "engine/base/Spellings.h"

#include "engine/base/Unicode.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <unicode/normalizer2.h>
#include <unicode/uniset.h>
#include <unicode/usetiter.h>

namespace engine {

namespace {

using Replacements = std::map<icu::UnicodeString, icu::UnicodeSet>;

// Composing a text makes one character of a letter and its accents, where there is one. But it takes some
// characters apart: "\u095E" becomes "\u092B\u093C". This leads back, from those two to the one. The
// library's data for it are built in, so that it never fails.
const Replacements& ReplacedCharacters() {
    static const Replacements all = [] {
        Replacements replacements;
        UErrorCode error = U_ZERO_ERROR;
        const auto* composed = icu::Normalizer2::getNFCInstance(error);
        const icu::UnicodeSet replaced(u"[:Full_Composition_Exclusion:]", error);
        for (icu::UnicodeSetIterator each(replaced); each.next();)
            replacements[composed->normalize(each.getString(), error)].add(each.getCodepoint());
        return replacements;
    }();
    return all;
}

// The longest of these replacements that stands at this place of a composed text; null if there is none.
const Replacements::value_type* FindReplacement(const icu::UnicodeString& text, std::int32_t begin) {
    constexpr int kMostCharacters = 4; // none is longer
    std::int32_t end = text.moveIndex32(begin, kMostCharacters);
    for (; end > begin; end = text.moveIndex32(end, -1)) {
        const auto found = ReplacedCharacters().find(text.tempSubStringBetween(begin, end));
        if (found != ReplacedCharacters().end()) return &*found;
    }
    return nullptr;
}

// The same letter, small and capital, narrow and wide.
icu::UnicodeSet InEachCaseAndWidth(char32_t letter) {
    constexpr char32_t kWideSpace = U'\u3000';
    constexpr char32_t kFromNarrowToWide = U'！' - U'!'; // the same for all from "!" to "~"
    if (letter == kWideSpace) letter = U' ';
    if (letter >= U'！' && letter <= U'～') letter -= kFromNarrowToWide;
    icu::UnicodeSet all{UChar32(letter), UChar32(letter)};
    if (letter == U' ') all.add(UChar32(kWideSpace));
    if (letter > U' ' && letter <= U'~') all.add(UChar32(letter + kFromNarrowToWide));
    const std::u32string letterI = U"iIıİ"; // Turkish has two of them
    if (letterI.find(letter) != letterI.npos)
        for (const char32_t each : letterI) all.add(UChar32(each));
    all.closeOver(USET_CASE_INSENSITIVE);
    return all;
}

// Each of the characters as it is, with its last accent apart, and with all accents apart: "ế" may also be
// "ê" or "e" with accents that follow.
std::vector<std::string> WithAccentsApart(const icu::UnicodeSet& characters) {
    UErrorCode error = U_ZERO_ERROR;
    const auto* apart = icu::Normalizer2::getNFDInstance(error);
    std::vector<std::string> ways;
    for (icu::UnicodeSetIterator each(characters); each.next();) {
        const icu::UnicodeString whole = each.getString();
        icu::UnicodeString lastApart = whole;
        if (!each.isString()) apart->getRawDecomposition(each.getCodepoint(), lastApart);
        for (const auto& way : {whole, lastApart, apart->normalize(whole, error)}) {
            const std::string bytes = FromUnicode(way);
            const bool isCapital = bytes.size() == 1 && std::isupper(static_cast<unsigned char>(bytes[0]));
            if (!isCapital && std::ranges::find(ways, bytes) == ways.end()) ways.push_back(bytes);
        }
    }
    return ways;
}

}

std::vector<std::vector<std::string>> SpellingsOf(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    const auto* composed = icu::Normalizer2::getNFCInstance(error);
    const icu::UnicodeString written = composed->normalize(ToUnicode(text), error);
    std::vector<std::vector<std::string>> letters;
    std::int32_t begin = 0;
    while (begin < written.length()) {
        std::int32_t end = written.moveIndex32(begin, 1);
        icu::UnicodeSet alike = InEachCaseAndWidth(char32_t(written.char32At(begin)));
        if (const auto* replacement = FindReplacement(written, begin)) {
            const auto& [characters, replaced] = *replacement;
            const std::int32_t replacementEnd = begin + characters.length();
            if (replacementEnd != end) alike.clear().add(characters); // several characters are one letter
            alike.addAll(replaced);
            end = replacementEnd;
        }
        letters.push_back(WithAccentsApart(alike));
        begin = end;
    }
    return letters;
}

}
