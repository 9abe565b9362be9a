#include "engine/base/PlainText.h"

#include "engine/base/Text.h"

#include <unicode/normalizer2.h>
#include <unicode/unistr.h>

namespace engine {

std::string Plain(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    std::string plain;
    icu::Normalizer2::getNFKCInstance(error)
        ->normalize(icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())}), error)
        .toUTF8String(plain);
    return std::string(Trim(plain));
}

}
