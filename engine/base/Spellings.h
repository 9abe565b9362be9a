// Players search for friends by name. The same name can be written with different characters, which look
// alike or are a matter of taste; this lists them, so that it is found however somebody types it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// For each letter of the text, all ways to write it, in UTF-8: small or capital, as narrow as a Latin letter
// or as wide as a Chinese one, and with its accents included or as characters of their own. So "é" gives "é",
// "É" and the two letters with an accent behind them. Capitals from A to Z are left out, since the database,
// which the names are looked up in, takes "A" for "a".
std::vector<std::vector<std::string>> SpellingsOf(std::string_view text);

}
