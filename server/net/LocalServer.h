// The server that a game runs for its own player, on a thread of its own. It isn't needed if the player has
// given the address of another one. Several games in the same folder share a server: that of the first.
#pragma once
#include "engine/base/FileLock.h"
#include "server/store/ServerWorld.h"

#include <condition_variable>
#include <thread>

namespace game::server {

class Listener;

class LocalServer {
public:
    struct Trouble { // why there is no server
        enum Kind {
            Other,      // only the log says why
            InUse,      // another program uses the database, or now a game on another machine does
            NoLocks,    // files on this disk can't be locked
            Unreadable, // `file` can't be read
            Damaged,    // tables of the package are missing or damaged
        };
        Kind kind = Other;
        std::string file = {};
    };
    // Called on any thread after each Find, and when a game on another machine takes this server's place.
    // `address`: "http://127.0.0.1:7421"; empty when there is trouble. It mustn't call Find.
    using Found = std::function<void(const std::string& address, const Trouble&)>;
    LocalServer(ServerWorld world, Found found);
    ~LocalServer();

    // Returns at once. Looks for the server that another game runs in this folder, or else starts one. Call
    // it again whenever a connection fails: the other game may have ended.
    void Find();

private:
    void Work(std::stop_token stop); // all that `thread` does: FindOrRun whenever it is asked
    bool WaitUntilAsked(std::stop_token stop);
    void FindOrRun(std::stop_token stop);
    void Run(engine::FileLock lock, std::stop_token stop); // until the server is stopped
    void SetRunning(Listener* listener);
    bool CheckIfReplaced(const engine::FileLock& lock);

    const ServerWorld world;
    const Found found;
    std::mutex mutex; // for isAsked and running
    std::condition_variable_any asked;
    bool isAsked = false;        // Find was called since the last look
    Listener* running = nullptr; // null: none runs here
    bool isReplaced = false;     // a server on another machine uses the folder now; only for `thread`
    std::jthread thread;         // last: it uses all of the above
};

}
