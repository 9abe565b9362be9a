#pragma once
#include <concepts>
#include <string>
#include <string_view>

namespace engine {

namespace detail {
inline void AppendText(std::string& out, std::string_view text) { out += text; }
inline void AppendText(std::string& out, char letter) { out += letter; }
template <std::same_as<bool> T> void AppendText(std::string& out, T value) {
    out += value ? "true" : "false";
}
void AppendText(std::string& out, double value);
void AppendText(std::string& out, float value);
template <std::integral T>
    requires(!std::same_as<T, bool>)
void AppendText(std::string& out, T value) {
    out += std::to_string(value);
}
}

// Joins texts and numbers without anything between. Numbers are written the plain way, whatever the culture.
template <class... Parts> std::string Concat(const Parts&... parts) {
    std::string out;
    (detail::AppendText(out, parts), ...);
    return out;
}

}
