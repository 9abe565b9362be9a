// Under which address other machines find this one.
#pragma once
#include <string>

namespace game::server {

// As it stands in an address of the web: "192.168.1.5" or "[2001:db8::1]".
std::string AddressForOthers();

}
