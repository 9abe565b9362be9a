// What the game server and the match server share: the database, the design tables, and what players are
// doing. Rules usually get it with their Visit.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"
#include "server/store/Luck.h"
#include "server/store/Seasons.h"
#include "server/store/ServerTables.h"
#include "server/store/ServerWorld.h"

namespace game::server {

// The database keeps sign-in tokens and other secrets only as this digest.
std::string Sha256Hex(std::string_view text);

struct Store {
    // Throws when the tables or the database can't be used.
    explicit Store(ServerWorld world);

    // Whose sign-in this is; 0: nobody's, or one that has ended since.
    PlayerId PlayerOf(std::string_view token);
    std::string NewId(); // 32 letters and digits that nobody can guess
    // Whether a game runs this server for its own player. Only games on this machine reach it.
    bool IsOwnServer() const { return keyPin.empty(); }

    const ServerWorld world;
    std::string keyPin; // "sha256//…" of the TLS key, set before anybody connects; empty: an own server
    const ServerTables tables;
    Database database;
    const std::vector<std::string> hiddenWords; // masked in what players write
    Luck random;
    Lobby lobby;
    std::vector<AlikeSeasons> seasons; // NoteSeasonLength reads them at the start
};

}
