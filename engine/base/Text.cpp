#include "engine/base/Text.h"

#include "engine/base/Culture.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <cstring>
#include <set>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>
#include <unicode/utf8.h>

namespace engine {

namespace {
icu::UnicodeString FromUtf8(std::string_view text) {
    return icu::UnicodeString::fromUTF8({text.data(), std::int32_t(text.size())});
}
bool IsLead(char16_t unit) { return (unit & 0xfc00) == 0xd800; }
bool IsTrail(char16_t unit) { return (unit & 0xfc00) == 0xdc00; }
}

std::u16string ToUtf16(std::string_view text) {
    icu::UnicodeString wide = FromUtf8(text);
    return {wide.getBuffer(), std::size_t(wide.length())};
}

std::string ToUtf8(std::u16string_view text) {
    std::string out;
    icu::UnicodeString(false, text.data(), std::int32_t(text.size())).toUTF8String(out);
    return out;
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

std::size_t Utf16Length(std::string_view text) {
    std::size_t length = 0;
    for (unsigned char byte : text) length += (byte & 0xc0) != 0x80 ? 1 + (byte >= 0xf0) : 0;
    return length;
}

std::string Utf16Substring(std::string_view text, std::size_t start, std::size_t count) {
    std::u16string wide = ToUtf16(text);
    if (start >= wide.size()) return {};
    std::u16string_view part = std::u16string_view(wide).substr(start, count);
    if (!part.empty() && IsTrail(part.front())) part.remove_prefix(1);
    if (!part.empty() && IsLead(part.back())) part.remove_suffix(1);
    return ToUtf8(part);
}

std::string DecodeText(std::string_view bytes, const char* encoding) {
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<UConverter, void (*)(UConverter*)> converter(ucnv_open(encoding, &status), ucnv_close);
    if (U_FAILURE(status)) throw Fault(std::string("unknown text encoding ") + encoding);
    icu::UnicodeString wide(bytes.data(), std::int32_t(bytes.size()), converter.get(), status);
    if (U_FAILURE(status)) throw Fault(std::string("can't decode text as ") + encoding);
    if (wide.startsWith(u'\ufeff')) wide.remove(0, 1);
    std::string out;
    return wide.toUTF8String(out);
}

std::string EncodeText(std::string_view text, const char* encoding) {
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<UConverter, void (*)(UConverter*)> converter(ucnv_open(encoding, &status), ucnv_close);
    if (U_FAILURE(status)) throw Fault(std::string("unknown text encoding ") + encoding);
    icu::UnicodeString wide = FromUtf8(text);
    std::string out(
        UCNV_GET_MAX_BYTES_FOR_STRING(std::size_t(wide.length()), ucnv_getMaxCharSize(converter.get())), 0);
    out.resize(std::size_t(wide.extract(out.data(), std::int32_t(out.size()), converter.get(), status)));
    return out;
}

std::string UrlEncode(std::string_view bytes) {
    std::string out;
    for (unsigned char byte : bytes) {
        if (byte < 0x80 && (std::isalnum(byte) || std::strchr("-_.~", byte)) && byte) {
            out += char(byte);
        } else {
            out += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
        }
    }
    return out;
}

std::string UrlDecode(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); i++) {
        unsigned value = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, value, 16).ptr == digits + 2) {
            out += char(value);
            i += 2;
        } else {
            out += text[i] == '+' ? ' ' : text[i];
        }
    }
    return out;
}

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

FormatArgument::FormatArgument(float number) {
    char digits[32];
    double exact = number;
    std::from_chars(digits, std::to_chars(digits, digits + sizeof digits, number).ptr, exact);
    value = exact;
}

std::string FormatArgument::ToText(std::string_view format) const {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    if (auto* whole = std::get_if<std::int64_t>(&value)) return Culture::Current().Number(*whole, format);
    return Culture::Current().Number(std::get<double>(value), format);
}

namespace {
void NoteBadFormat(std::string_view format) {
    static std::mutex mutex;
    static std::set<std::string, std::less<>> noted;
    std::lock_guard lock(mutex);
    if (noted.emplace(format).second) LogWarning("A placeholder can't be filled: ", format);
}
}

std::string FormatList(const std::string_view whole, const std::vector<FormatArgument>& arguments) {
    std::string out;
    bool isNoted = false;
    std::string_view format = whole;
    while (!format.empty()) {
        std::size_t brace = format.find_first_of("{}");
        out += format.substr(0, brace);
        if (brace == format.npos) break;
        format.remove_prefix(brace);
        if (format.size() > 1 && format[0] == format[1]) { // "{{" or "}}"
            out += format[0];
            format.remove_prefix(2);
            continue;
        }
        std::size_t end = format[0] == '{' ? format.find_first_of("{}", 1) : 0;
        std::string_view inside =
            end && end != format.npos && format[end] == '}' ? format.substr(1, end - 1) : "";
        const std::size_t colon = inside.find_first_of(":|");
        auto index = ParseNumber<std::size_t>(Trim(inside.substr(0, colon)));
        if (!index || *index >= arguments.size()) {
            if (!std::exchange(isNoted, true)) NoteBadFormat(whole);
            out += format[0];
            format.remove_prefix(1);
            continue;
        }
        const std::string_view how = colon == inside.npos ? "" : inside.substr(colon + 1);
        const FormatArgument& argument = arguments[*index];
        if (colon != inside.npos && inside[colon] == '|') {
            const std::size_t middle = how.find('|');
            const bool isOne = argument.ToText({}) == "1";
            out += isOne ? how.substr(0, middle) : how.substr(middle + 1);
        } else {
            out += argument.ToText(how);
        }
        format.remove_prefix(end + 1);
    }
    return out;
}

}
