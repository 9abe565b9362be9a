#pragma once
#include <string>
#include <string_view>

namespace game {

// The server's address in what a player has copied, as the server has printed it; empty when there is none.
std::string AddressIn(std::string_view pasted);

}
