// What players and clubs may not be called, since others would take them for the game's makers.
#pragma once
#include <string>

namespace game::server {

bool IsReserved(const std::string& name); // also when it only looks like such a name

}
