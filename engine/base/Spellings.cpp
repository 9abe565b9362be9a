#include "engine/base/Spellings.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <unicode/normalizer2.h>
#include <unicode/uniset.h>
#include <unicode/unistr.h>
#include <unicode/usetiter.h>

namespace engine {

// Letters that never stay as they are when a text is composed, such as "\u095E", by what they become.
static const std::map<icu::UnicodeString, icu::UnicodeSet>& Recomposed() {
    static const auto all = [] {
        std::map<icu::UnicodeString, icu::UnicodeSet> letters;
        UErrorCode error = U_ZERO_ERROR;
        const auto* composed = icu::Normalizer2::getNFCInstance(error);
        const icu::UnicodeSet excluded(u"[:Full_Composition_Exclusion:]", error);
        for (icu::UnicodeSetIterator each(excluded); each.next();)
            letters[composed->normalize(each.getString(), error)].add(each.getCodepoint());
        return letters;
    }();
    return all;
}

std::vector<std::vector<std::string>> SpellingsOf(std::string_view text) {
    constexpr char32_t kWiderSpace = U'\u3000', kWider = U'！' - U'!';
    const std::u32string letterI = U"iIıİ"; // Turkish has two of them
    UErrorCode error = U_ZERO_ERROR;
    const auto* composed = icu::Normalizer2::getNFCInstance(error);
    const auto* apart = icu::Normalizer2::getNFDInstance(error);
    const icu::UnicodeString written =
        composed->normalize(icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}), error);
    std::vector<std::vector<std::string>> letters;
    for (std::int32_t i = 0, next = 0; i < written.length(); i = next) {
        constexpr int kMostParts = 4;
        auto letter = char32_t(written.char32At(i));
        if (letter == kWiderSpace) letter = U' ';
        if (letter >= U'！' && letter <= U'～') letter -= kWider;
        icu::UnicodeSet all{UChar32(letter), UChar32(letter)};
        if (letter == U' ') all.add(UChar32(kWiderSpace));
        if (letter > U' ' && letter <= U'~') all.add(UChar32(letter + kWider));
        if (letterI.find(letter) != letterI.npos)
            for (const char32_t each : letterI) all.add(UChar32(each));
        all.closeOver(USET_CASE_INSENSITIVE);
        next = written.moveIndex32(i, 1);
        for (std::int32_t end = written.moveIndex32(i, kMostParts); end > i;
             end = written.moveIndex32(end, -1)) {
            const icu::UnicodeString parts = written.tempSubStringBetween(i, end);
            const auto other = Recomposed().find(parts);
            if (other == Recomposed().end()) continue;
            if (std::exchange(next, end) != end) all.clear().add(parts);
            all.addAll(other->second);
            break;
        }
        std::vector<std::string>& ways = letters.emplace_back();
        for (icu::UnicodeSetIterator each(all); each.next();) {
            icu::UnicodeString partly = each.getString(); // "ế" may be "ê" with an accent
            if (!each.isString()) apart->getRawDecomposition(each.getCodepoint(), partly);
            for (const auto& way : {each.getString(), partly, apart->normalize(each.getString(), error)}) {
                std::string bytes;
                way.toUTF8String(bytes);
                const bool isCapital =
                    bytes.size() == 1 && std::isupper(static_cast<unsigned char>(bytes[0]));
                if (!isCapital && std::ranges::find(ways, bytes) == ways.end()) ways.push_back(bytes);
            }
        }
    }
    return letters;
}

}
