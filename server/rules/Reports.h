// What players have told the game's makers: letters, answers to questions, and stars.
#pragma once
#include "server/store/Database.h"

#include <string>

namespace game::server {

std::string ReportsOf(Database& database); // to be read

}
