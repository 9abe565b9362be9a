// Players join a friend's server by copying its address from a message or a terminal.
#pragma once
#include <string>
#include <string_view>

namespace game {

// Finds the address in what was copied, whatever stands around it; empty when there is none. It may end in
// the server's key, as the server prints it: "https://192.168.1.5:7421#sha256//…=".
std::string AddressIn(std::string_view pasted);

}
