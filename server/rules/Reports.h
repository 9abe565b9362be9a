// What players tell the game's makers: letters, answers to questions, and stars. Whoever runs the server
// reads them as one text.
#pragma once
#include "server/store/Database.h"

#include <string>

namespace game::server {

std::string ReportsOf(Database& database);

}
