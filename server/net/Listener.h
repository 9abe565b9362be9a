// HTTP and websockets on one port, all on the thread that runs it. It only carries; the servers answer.
#pragma once
#include "server/core/Servers.h"

namespace game::server {

struct ListenerOptions {
    int port = 0; // when it is taken, or 0: any
    // Other machines may connect. They speak TLS; the certificate is kept in this folder.
    std::filesystem::path certificateFolder = {};
    std::string greeting = {}; // what "/greeting" answers
};

struct Door;

class Listener {
public:
    // Throws when the world can't be used, or there is no port.
    Listener(ServerWorld world, const ListenerOptions& options);
    ~Listener();

    int Port() const;
    // Of this machine, for LANECREST_SERVER. With TLS it ends in the digest of the certificate's key.
    std::string Address() const;

    void Run();  // until it is stopped; a fault ends no more than what it happened in
    void Stop(); // from any thread

private:
    std::unique_ptr<Door> door;
};

}
