// What players and clubs may not be called, since others would take them for the game's makers.
#pragma once
#include <string>

namespace game::server {

// True for "Support", and also when the name only looks like that, as "5upp0rt 24".
bool IsReserved(const std::string& name);

}
