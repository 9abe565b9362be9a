// Both servers and what they share, for the listener that players connect to, or for tests and tools. All of
// it belongs to one thread.
#pragma once
#include "server/core/GameServer.h"
#include "server/core/MatchServer.h"
#include "server/rules/Mails.h"

namespace game::server {

struct Servers {
    Servers(ServerWorld world, Wire wire)
        : store(std::move(world)), game(store), match(store, std::move(wire)) {
        // A letter that whoever runs the server has written. Players get it once, however often that starts.
        if (store.world.mail) SendToAll(store, *store.world.mail);
    }

    Store store;
    GameServer game;
    MatchServer match;
};

}
