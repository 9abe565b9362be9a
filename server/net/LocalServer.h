// The player's own server, for a game that isn't given another's address.
#pragma once
#include "server/store/ServerWorld.h"

#include <condition_variable>
#include <thread>

namespace engine {
class FileLock;
}

namespace game::server {

class Listener;

class LocalServer {
public:
    // `found` hears where the server answers, "http://127.0.0.1:7421", on any thread; or nothing, and the log
    // says why.
    LocalServer(ServerWorld world, std::function<void(const std::string& address)> found);
    ~LocalServer();

    // Returns at once. Another game may run the server of this folder; otherwise it starts here, on this
    // object's thread. Ask again whenever a connection fails: that game may have ended.
    void Find();

private:
    void Work(std::stop_token stop);
    void FindOrRun(std::stop_token stop);
    void Run(engine::FileLock lock, std::stop_token stop);

    const ServerWorld world;
    const std::function<void(const std::string&)> found;
    std::mutex mutex;
    std::condition_variable_any asked;
    bool isAsked = false;
    Listener* running = nullptr;
    std::jthread thread; // last: it uses all of the above
};

}
