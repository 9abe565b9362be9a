// For the log, which players may send to others.
#pragma once
#include <string>

namespace game {

// Puts "..." in place of each value in the JSON text that would let a reader sign in as this player, or use
// what they have paid. New secrets belong in its list.
std::string HideSecrets(std::string json);

}
