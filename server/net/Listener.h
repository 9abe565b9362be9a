// The network of a server: it listens on one port, and serves HTTP and websockets there, in the thread that
// calls Run. The answers come from Servers.
#pragma once
#include "server/core/Servers.h"

namespace game::server {

struct ListenerOptions {
    int port = 0; // 0: any free one, which also takes the place of one that is taken
    // If set, other machines may connect, by TLS, and the certificate is kept in this folder.
    std::filesystem::path certificateFolder = {};
    std::string greeting = {}; // what "/greeting" answers
};

class Door; // all that needs the network library

class Listener {
public:
    // Throws when the tables or the database can't be used, or no port is free.
    Listener(ServerWorld world, const ListenerOptions& options);
    ~Listener();

    int Port() const;
    // This machine's address, for LANECREST_SERVER. With TLS, it ends in the digest of the certificate's key.
    std::string Address() const; // any thread may ask

    void Run();  // until Stop; an exception only ends the request that caused it
    void Stop(); // from any thread

private:
    std::unique_ptr<Door> door;
};

}
