// What both servers share.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"
#include "server/store/Luck.h"
#include "server/store/Seasons.h"
#include "server/store/ServerTables.h"
#include "server/store/ServerWorld.h"

namespace game::server {

std::string Secret(std::string_view text); // the digest under which the database keeps a token

struct Store {
    // Throws when the tables or the database can't be used.
    explicit Store(ServerWorld world);

    PlayerId PlayerOf(std::string_view token); // 0: signed out, or signed in elsewhere since
    std::string NewId();
    bool IsOwn() const { return pin.empty(); } // ends with the game of its player

    const ServerWorld world;
    std::string pin; // of the TLS key that games meet, "sha256//…"; empty where they are on this machine
    const ServerTables tables;
    Database database;
    const std::vector<std::string> hiddenWords; // masked in what players write
    Luck random;
    Lobby lobby;
    std::vector<AlikeSeasons> seasons; // see Seasons
};

}
