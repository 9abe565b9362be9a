// Serves HTTP and websockets on one port, in the thread that calls Run. The answers come from Servers.
#pragma once
#include "server/core/Servers.h"

namespace game::server {

struct ListenerOptions {
    int port = 0; // any free one when it is 0 or taken
    // If set, other machines may connect, through TLS. The certificate is kept in this folder.
    std::filesystem::path certificateFolder = {};
    std::string greeting = {}; // what "/greeting" answers
};

struct Door;

class Listener {
public:
    // Throws when the tables or the database can't be used, or no port is free.
    Listener(ServerWorld world, const ListenerOptions& options);
    ~Listener();

    int Port() const;
    // This machine's address, for LANECREST_SERVER. With TLS, it ends in the digest of the certificate's key.
    std::string Address() const;

    void Run();  // until Stop; an exception only ends the request that caused it
    void Stop(); // from any thread

private:
    std::unique_ptr<Door> door;
};

}
