// Which addresses belong to the same line, such as that of a home. With IPv6, a line has many networks, and
// each of them has endless addresses: a home has 256 networks, a rented server 65,536.
#pragma once
#include <string>

namespace game::server {

// The same text for all addresses of a line. For an address of IPv4, that is the address itself.
std::string LineOf(const std::string& address);

}
