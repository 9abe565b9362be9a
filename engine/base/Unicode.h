// Texts as the Unicode library ICU takes and gives them. Its headers are large: only for .cpp files.
#pragma once
#include <string>
#include <string_view>
#include <unicode/unistr.h>

namespace engine {

inline icu::UnicodeString ToUnicode(std::string_view text) {
    return icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())});
}

inline std::string FromUnicode(const icu::UnicodeString& text) {
    std::string bytes;
    return text.toUTF8String(bytes);
}

}
