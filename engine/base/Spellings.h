// The ways to write a name, so that it is found however somebody types it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Of each letter: in either case, as wide as a Chinese one, with its accents as characters of their own.
// Capitals from A to Z are left out.
std::vector<std::vector<std::string>> SpellingsOf(std::string_view text);

}
