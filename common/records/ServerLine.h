// What a server writes is held to what its place on the screen has room for.
#pragma once
#include "engine/base/Text.h"
#include "engine/base/Typed.h"

namespace game {

// Of names and titles, in UTF-16 units; players' names have 14 characters.
inline constexpr std::size_t kLongestLine = 160;

inline std::string ServerLine(const std::string& text, std::size_t most = kLongestLine) {
    return engine::OneLine(engine::Utf16Substring(engine::ReplaceAll(text, "\n", " "), 0, most));
}

}
