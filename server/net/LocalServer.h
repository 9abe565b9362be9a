// The player's own server, for a game without another's address.
#pragma once
#include "server/store/ServerWorld.h"

#include <memory>
#include <string>

namespace game::server {

class LocalServer {
public:
    // Nothing happens until it is asked for.
    explicit LocalServer(ServerWorld world);
    ~LocalServer();

    // Where the server of this folder answers: "http://127.0.0.1:7421". Another game may run it; otherwise it
    // starts here, on a thread of its own. Ask again whenever a connection fails, since that game may have ended.
    // Takes up to some seconds, from any thread; empty, and logged, when there can be none.
    std::string FindOrStart();

private:
    class Running;
    const ServerWorld world;
    std::mutex mutex;
    std::unique_ptr<Running> running;
};

}
