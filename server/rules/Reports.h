// What players tell the game's makers, as one text: letters, answers to questions, and stars. The routes also
// take the events and videos that games log, and keep what rules need of them in the players' records.
#pragma once
#include "server/store/Database.h"

#include <string>

namespace game::server {

std::string ReportsOf(Database& database);

}
