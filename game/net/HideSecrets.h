#pragma once
#include <string>

namespace game {

// The JSON text for the log, without what would let a reader sign in as this player or use what they paid.
std::string HideSecrets(std::string json);

}
