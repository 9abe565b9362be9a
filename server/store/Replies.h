// The answers of the game server are kept for a while. A game whose line has lost one sends its request
// again, and gets the same answer: nothing is done, or paid, twice.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server {

// By what a repeated request is known.
struct AskedRequest {
    std::string token; // that of the sign-in, as a digest
    std::string_view route;
    std::int64_t id = 0;
    std::string digest; // of the request itself, since the ids of games begin anew some day
};
std::optional<std::string> FindReply(Database& database, const AskedRequest& asked);
// Keeps only the latest 64 KB of each sign-in: games repeat only what they still wait for.
void KeepReply(Database& database, const AskedRequest& asked, const std::string& answer);

// When a player has gone: forgets the answers, except for the latest, which the line may have lost.
void ForgetReplies(Database& database, PlayerId player);
// When a player signs in anew: the same, and ForgetRepliesBefore can forget the latest, too. Call it before
// the new token is saved: the answers are found by the old one.
void EndReplies(Database& database, PlayerId player, std::int64_t now);
// Now and then: forgets a few answers whose sign-in has ended before this time, since players wait.
void ForgetRepliesBefore(Database& database, std::int64_t time);

}
