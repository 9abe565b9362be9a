// What players tell the game's makers: letters, answers to questions, and stars. Whoever runs the server
// reads them as one text.
//
// The routes also take what games log by themselves: events and videos. Of those, only what rules need is
// kept, in the player's records.
#pragma once
#include "server/store/Database.h"

#include <string>

namespace game::server {

std::string ReportsOf(Database& database);

}
