#include "engine/base/Spellings.h"

#include <algorithm>
#include <cctype>
#include <unicode/normalizer2.h>
#include <unicode/uniset.h>
#include <unicode/unistr.h>
#include <unicode/usetiter.h>

namespace engine {

std::vector<std::vector<std::string>> SpellingsOf(std::string_view text) {
    constexpr char32_t kWiderSpace = U'\u3000', kWider = U'！' - U'!';
    const std::u32string letterI = U"iIıİ"; // Turkish has two of them
    UErrorCode error = U_ZERO_ERROR;
    const auto* composed = icu::Normalizer2::getNFCInstance(error);
    const auto* apart = icu::Normalizer2::getNFDInstance(error);
    const icu::UnicodeString written =
        composed->normalize(icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}), error);
    std::vector<std::vector<std::string>> letters;
    for (std::int32_t i = 0; i < written.length(); i = written.moveIndex32(i, 1)) {
        auto letter = char32_t(written.char32At(i));
        if (letter == kWiderSpace) letter = U' ';
        if (letter >= U'！' && letter <= U'～') letter -= kWider;
        icu::UnicodeSet all{UChar32(letter), UChar32(letter)};
        if (letter == U' ') all.add(UChar32(kWiderSpace));
        if (letter > U' ' && letter <= U'~') all.add(UChar32(letter + kWider));
        if (letterI.find(letter) != letterI.npos)
            for (const char32_t each : letterI) all.add(UChar32(each));
        all.closeOver(USET_CASE_INSENSITIVE);
        std::vector<std::string>& ways = letters.emplace_back();
        for (icu::UnicodeSetIterator each(all); each.next();)
            for (const auto& way : {each.getString(), apart->normalize(each.getString(), error)}) {
                std::string bytes;
                way.toUTF8String(bytes);
                const bool isCapital =
                    bytes.size() == 1 && std::isupper(static_cast<unsigned char>(bytes[0]));
                if (!isCapital && std::ranges::find(ways, bytes) == ways.end()) ways.push_back(bytes);
            }
    }
    return letters;
}

}
