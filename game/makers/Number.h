#pragma once
#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>

namespace game {

// Nothing for a text that says anything else.
template <class T> std::optional<T> ParseNumber(std::string_view text) {
    T value{};
    const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (fault != std::errc() || end != text.data() + text.size()) return {};
    if constexpr (std::is_floating_point_v<T>)
        if (!std::isfinite(value)) return {};
    return value;
}

}
