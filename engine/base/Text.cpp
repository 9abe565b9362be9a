#include "engine/base/Text.h"

#include "engine/base/Culture.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Unicode.h"

#include <set>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace engine {

std::u16string ToUtf16(std::string_view text) {
    const icu::UnicodeString wide = ToUnicode(text);
    return {wide.getBuffer(), std::size_t(wide.length())};
}

std::string ToUtf8(std::u16string_view text) {
    return FromUnicode(icu::UnicodeString(false, text.data(), std::int32_t(text.size()))); // a view of it
}

bool IsUtf8(std::string_view bytes) {
    std::int32_t at = 0, size = std::int32_t(bytes.size());
    while (at < size) {
        UChar32 character;
        U8_NEXT(bytes.data(), at, size, character);
        if (character < 0) return false;
    }
    return true;
}

bool IsWithinCharacter(char byte) { return (byte & 0xc0) == 0x80; }

std::string_view FirstBytes(std::string_view text, std::size_t most) {
    if (text.size() <= most) return text;
    std::size_t end = most;
    while (end > 0 && IsWithinCharacter(text[end])) end--;
    return text.substr(0, end);
}

std::size_t Utf16Length(std::string_view text) {
    std::size_t length = 0;
    for (char byte : text) {
        if (IsWithinCharacter(byte)) continue;
        const bool needsTwoUnits = static_cast<unsigned char>(byte) >= 0xf0;
        length += needsTwoUnits ? 2 : 1;
    }
    return length;
}

std::string Utf16Substring(std::string_view text, std::size_t start, std::size_t count) {
    const std::u16string wide = ToUtf16(text);
    if (start >= wide.size()) return {};
    std::u16string_view part = std::u16string_view(wide).substr(start, count);
    if (!part.empty() && U16_IS_TRAIL(part.front())) part.remove_prefix(1);
    if (!part.empty() && U16_IS_LEAD(part.back())) part.remove_suffix(1);
    return ToUtf8(part);
}

// ---- other encodings

using Converter = std::unique_ptr<UConverter, void (*)(UConverter*)>;

static Converter OpenConverter(const char* encoding) {
    UErrorCode status = U_ZERO_ERROR;
    Converter converter(ucnv_open(encoding, &status), ucnv_close);
    if (U_FAILURE(status)) throw Fault(std::string("unknown text encoding ") + encoding);
    return converter;
}

std::string DecodeText(std::string_view bytes, const char* encoding) {
    const Converter converter = OpenConverter(encoding);
    UErrorCode status = U_ZERO_ERROR;
    icu::UnicodeString wide(bytes.data(), std::int32_t(bytes.size()), converter.get(), status);
    if (U_FAILURE(status)) throw Fault(std::string("can't decode text as ") + encoding);
    if (wide.startsWith(u'\ufeff')) wide.remove(0, 1);
    return FromUnicode(wide);
}

std::string EncodeText(std::string_view text, const char* encoding) {
    const Converter converter = OpenConverter(encoding);
    const icu::UnicodeString wide = ToUnicode(text);
    const auto most =
        UCNV_GET_MAX_BYTES_FOR_STRING(std::size_t(wide.length()), ucnv_getMaxCharSize(converter.get()));
    std::string out(most, '\0');
    // There can be no error: it has room, and characters that the encoding lacks are replaced.
    UErrorCode status = U_ZERO_ERROR;
    out.resize(std::size_t(wide.extract(out.data(), std::int32_t(out.size()), converter.get(), status)));
    return out;
}

std::string UrlEncode(std::string_view bytes) {
    constexpr const char* kDigits = "0123456789ABCDEF";
    std::string out;
    for (unsigned char byte : bytes) {
        const bool isLetter = byte < 0x80 && std::isalnum(byte);
        if (isLetter || byte == '-' || byte == '_' || byte == '.' || byte == '~')
            out += char(byte);
        else
            out += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return out;
}

// The byte that "%2F" stands for, when the text begins with something like that.
static std::optional<char> ReadEscapedByte(std::string_view text) {
    if (text.size() < 3 || text[0] != '%') return std::nullopt;
    const char *digits = text.data() + 1, *end = digits + 2;
    unsigned value = 0;
    if (std::from_chars(digits, end, value, 16).ptr != end) return std::nullopt;
    return char(value);
}

std::string UrlDecode(std::string_view text) {
    std::string out;
    while (!text.empty()) {
        if (const std::optional<char> byte = ReadEscapedByte(text)) {
            out += *byte;
            text.remove_prefix(3);
        } else {
            out += text[0] == '+' ? ' ' : text[0];
            text.remove_prefix(1);
        }
    }
    return out;
}

// ---- pieces

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces;
    while (true) {
        std::size_t end = text.find(separator);
        pieces.emplace_back(text.substr(0, end));
        if (end == text.npos) return pieces;
        text.remove_prefix(end + separator.size());
    }
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to) {
    std::string out;
    while (true) {
        std::size_t end = text.find(from);
        out += text.substr(0, end);
        if (end == text.npos) return out;
        out += to;
        text.remove_prefix(end + from.size());
    }
}

std::string_view Trim(std::string_view text) {
    std::int32_t begin = 0, end = std::int32_t(text.size());
    UChar32 character = 0;
    for (std::int32_t next = begin; begin < end; begin = next) {
        U8_NEXT(text.data(), next, end, character);
        if (!u_isUWhiteSpace(character)) break;
    }
    for (std::int32_t next = end; begin < end; end = next) {
        U8_PREV(text.data(), begin, next, character);
        if (!u_isUWhiteSpace(character)) break;
    }
    return text.substr(std::size_t(begin), std::size_t(end - begin));
}

// ---- placeholders

FormatArgument::FormatArgument(float number) : value(ParseNumber<double>(Concat(number)).value_or(number)) {}

std::string FormatArgument::ToText(std::string_view format) const {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    if (auto* whole = std::get_if<std::int64_t>(&value)) return Culture::Current().Number(*whole, format);
    return Culture::Current().Number(std::get<double>(value), format);
}

namespace {

// Such as "{0}", "{2:F1}" or "{0|pin|pins}".
struct Placeholder {
    std::size_t length;         // with the braces
    std::size_t argument;       // 0 is the first
    bool choosesWord = false;   // there is a "|"
    std::string_view rest = {}; // after the ":" or the first "|"
};

std::optional<Placeholder> ReadPlaceholder(std::string_view text) {
    if (text[0] != '{') return std::nullopt;
    const std::size_t end = text.find_first_of("{}", 1);
    if (end == text.npos || text[end] != '}') return std::nullopt;
    const std::string_view inside = text.substr(1, end - 1);
    const std::size_t mark = inside.find_first_of(":|");
    const auto argument = ParseNumber<std::size_t>(Trim(inside.substr(0, mark)));
    if (!argument) return std::nullopt;
    if (mark == inside.npos) return Placeholder{end + 1, *argument};
    return Placeholder{end + 1, *argument, inside[mark] == '|', inside.substr(mark + 1)};
}

std::string Fill(const Placeholder& placeholder, const FormatArgument& argument) {
    if (!placeholder.choosesWord) return argument.ToText(placeholder.rest);
    const std::size_t middle = placeholder.rest.find('|'); // without it, the one word is for all
    const bool isOne = argument.ToText({}) == "1";
    return std::string(isOne ? placeholder.rest.substr(0, middle) : placeholder.rest.substr(middle + 1));
}

void LogOnce(std::string_view badFormat) {
    static std::mutex mutex;
    static std::set<std::string, std::less<>> logged;
    std::lock_guard lock(mutex);
    if (logged.emplace(badFormat).second) LogWarning("A placeholder can't be filled: ", badFormat);
}

}

std::string FormatList(std::string_view format, const std::vector<FormatArgument>& arguments) {
    std::string out;
    std::string_view rest = format;
    while (!rest.empty()) {
        const std::size_t brace = rest.find_first_of("{}");
        out += rest.substr(0, brace);
        if (brace == rest.npos) break;
        rest.remove_prefix(brace);
        const bool isDoubled = rest.size() > 1 && rest[0] == rest[1];
        if (isDoubled) {
            out += rest[0];
            rest.remove_prefix(2);
            continue;
        }
        const std::optional<Placeholder> placeholder = ReadPlaceholder(rest);
        if (placeholder && placeholder->argument < arguments.size()) {
            out += Fill(*placeholder, arguments[placeholder->argument]);
            rest.remove_prefix(placeholder->length);
        } else {
            LogOnce(format);
            out += rest[0];
            rest.remove_prefix(1);
        }
    }
    return out;
}

}
