// What everybody does with texts: other encodings, pieces, numbers, placeholders. Texts are UTF-8. What cuts
// them, and input fields, count UTF-16 units. The limits that players are told count characters as readers
// see them: CountCharacters in Typed.h.
#pragma once
#include <charconv>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace engine {

// Damaged parts become U+FFFD.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
bool IsUtf8(std::string_view bytes);

bool IsWithinCharacter(char byte); // it isn't the first byte of its character
// As many characters as fit into so many bytes.
std::string_view FirstBytes(std::string_view text, std::size_t most);

std::size_t Utf16Length(std::string_view text);
// The units [start, start + count); a character that the cut would halve is left out.
std::string Utf16Substring(std::string_view text, std::size_t start, std::size_t count = std::string::npos);

// Other encodings, by their usual names ("UTF-32LE", "GB2312"); a byte-order mark is dropped.
std::string DecodeText(std::string_view bytes, const char* encoding);
std::string EncodeText(std::string_view text, const char* encoding);

std::string UrlEncode(std::string_view bytes);
std::string UrlDecode(std::string_view text); // returns bytes; the caller must know their encoding

// What these two look for must not be empty. Split keeps empty pieces.
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);
std::string_view Trim(std::string_view text); // without white space around it

// The whole text as a number in the plain way of writing, whatever the culture. Nothing when it isn't one.
template <class T> std::optional<T> ParseNumber(std::string_view text) {
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

// A text or number for a placeholder; see Format.
class FormatArgument {
public:
    FormatArgument(std::string_view text) : value(std::string(text)) {}
    FormatArgument(const std::string& text) : value(text) {}
    FormatArgument(const char* text) : value(std::string(text)) {}
    FormatArgument(double number) : value(number) {}
    FormatArgument(float number); // keeps the decimal digits that the float stands for
    template <class T>
        requires(std::is_integral_v<T> && !std::is_same_v<T, bool>)
    FormatArgument(T number) : value(std::int64_t(number)) {}

    std::string ToText(std::string_view format) const; // in the current culture

private:
    std::variant<std::int64_t, double, std::string> value;
};

std::string FormatList(std::string_view format, const std::vector<FormatArgument>& arguments);

// Fills "{0}", "{2:F1}", "{0:P0}" … in the current culture; "{0|pin|pins}" gives the first word for 1; "{{"
// writes a brace. Formats are often translated texts, so a placeholder without its argument, or a stray
// brace, stays in the text as it is and is logged once.
template <class... A> std::string Format(std::string_view format, const A&... arguments) {
    return FormatList(format, {FormatArgument(arguments)...});
}

}
