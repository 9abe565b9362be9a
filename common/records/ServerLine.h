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
template <class T> constexpr T kHighestAmount = std::numeric_limits<T>::max() / 4;

inline std::string ServerLine(const std::string& text, std::size_t most = kLongestLine) {
    return engine::OneLine(engine::Utf16Substring(engine::ReplaceAll(text, "\n", " "), 0, most));
}

// A name stands in the game's own sentences, and mustn't bring another one along.
inline constexpr std::size_t kLongestName = 24; // characters; the longest of the game's own has 20

std::string ServerName(const std::string& name, std::size_t most = kLongestName); // of a player or club
// What a server's tables call a thing: no sentence, and no address.
std::string ThingName(const std::string& name, std::size_t most = kLongestName);
// What a server's tables tell about a thing. It stands in quotes, and holds no address.
std::string ThingDescription(const std::string& text);

}
