// What the server has answered, for games that ask again.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server {

// All but the latest, which the line may have lost.
void ForgetReplies(Database& database, PlayerId player);

}
