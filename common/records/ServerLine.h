// What a server writes is held to what its place on the screen has room for, and its numbers to what can be
// added up.
#pragma once
#include "engine/base/Text.h"
#include "engine/base/Typed.h"

namespace game {

// Of names and titles, in UTF-16 units; players' names have 14 characters.
inline constexpr std::size_t kLongestLine = 160;

// 500 million, or far more than money can be. Whoever adds one to what the player has holds the sum to it
// again.
template <class T> constexpr T kHighest = std::numeric_limits<T>::max() / 4;

inline std::string ServerLine(const std::string& text, std::size_t most = kLongestLine) {
    return engine::OneLine(engine::Utf16Substring(engine::ReplaceAll(text, "\n", " "), 0, most));
}

// A name stands in the game's own sentences, and mustn't bring another one along.
inline std::string ServerName(const std::string& name) {
    constexpr std::size_t kLongest = 40; // characters; that of a guest has 20, and that of a thing, too
    return name.size() > kLongest && engine::CountCharacters(name) > kLongest
               ? engine::Utf16Substring(name, 0, kLongest)
               : name;
}

}
