// Games may play on anybody's server. So they cut each text that a server sends to what its place on the
// screen has room for, and numbers to what can be added up.
#pragma once
#include "engine/base/Text.h"
#include "engine/base/Typed.h"

namespace game {

// The most that a server may send of anything: 500 million in an `int`, far more in a wider number. A sum of
// two such numbers fits, and has to be cut to this again.
template <class T> constexpr T kHighestAmount = std::numeric_limits<T>::max() / 4;

// In UTF-16 units.
inline constexpr std::size_t kLongestLine = 160;

// A title, or any other text that isn't a paragraph.
inline std::string ServerLine(const std::string& text, std::size_t most = kLongestLine) {
    return engine::OneLine(engine::Utf16Substring(engine::ReplaceAll(text, "\n", " "), 0, most));
}

// In characters. The longest name in the game's own tables has 20, players' names have 14.
inline constexpr std::size_t kLongestName = 24;

// Names stand in the game's own sentences. A player or club keeps all signs in its name; the name of a thing,
// such as a ball, loses those that could make a sentence or an address of it.
std::string ServerName(const std::string& name, std::size_t most = kLongestName);
std::string ThingName(const std::string& name, std::size_t most = kLongestName);
// What a server's tables tell about a thing: in quotes, without an address. Empty when there is nothing.
std::string ThingDescription(const std::string& text);

}
