#pragma once
#include "server/net/LocalServer.h"

// The servers that the game talks to: those that LANECREST_SERVER names, or the player's own. There is
// one of these, as long as the program runs.
class Servers {
public:
    Servers();
    ~Servers();

private:
    std::optional<game::server::LocalServer> own;
};
