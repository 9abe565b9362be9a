// What the server has answered, for games that ask again.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server {

// As the time of an answer: its sign-in still counts, so that the game may ask again, however late.
constexpr std::int64_t kStillAsked = std::numeric_limits<std::int64_t>::max();

// All but the latest, which the line may have lost.
void ForgetReplies(Database& database, PlayerId player);
// The same when the player signs in anew. What is left goes a day later.
void EndReplies(Database& database, PlayerId player, std::int64_t now);

}
