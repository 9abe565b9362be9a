// The server that a game runs for its player, unless it is given the address of another one.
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
    struct Trouble {
        bool isInUse = false;    // by another program, or since then by a game on another machine
        bool hasNoLocks = false; // the folder's disk
        std::string unreadable;  // a file
        bool isDamaged = false;  // what the package brings for the server
    };
    // Gets the server's address, "http://127.0.0.1:7421", on any thread; or an empty text, and the log says
    // why. Also unasked, when a game on another machine takes this one's place.
    using Found = std::function<void(const std::string& address, const Trouble&)>;
    LocalServer(ServerWorld world, Found found);
    ~LocalServer();

    // Returns at once. Uses the server that another game runs in this folder, or else starts one, on this
    // object's thread. Call it again whenever a connection fails: the other game may have ended.
    void Find();

private:
    void Work(std::stop_token stop);
    void FindOrRun(std::stop_token stop);
    void Run(engine::FileLock lock, std::stop_token stop);

    const ServerWorld world;
    const Found found;
    std::mutex mutex;
    std::condition_variable_any asked;
    bool isAsked = false, isReplaced = false;
    Listener* running = nullptr;
    std::jthread thread; // last: it uses all of the above
};

}
