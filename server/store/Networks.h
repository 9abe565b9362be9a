// One line may have many networks of IPv6: a home 256, a rented server 65,536.
#pragma once
#include <string>

namespace game::server {

// All that may belong to the line of an address. One of IPv4 stands for itself.
std::string LineOf(const std::string& address);

}
