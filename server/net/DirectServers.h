// Both servers in this program, for tests and tools: the game's requests reach them without a network, on its
// clock, through `transport`, which can spoil what they answer.
#pragma once
#include "engine/net/DirectTransport.h"
#include "server/sparring/SparringHall.h"

#include <set>

namespace game::server {

class DirectServers {
public:
    explicit DirectServers(ServerWorld world); // its clock says when to begin; time passes as in the game
    void Restart();                            // as after a crash: connections break, the folder stays

    Servers& Now() { return *servers; } // until the next restart
    std::vector<std::string> downloads; // what was asked for: "GET /files/Elo.json"
    double ahead = 0;                   // seconds, of their clock

    static constexpr const char* kAddress = "http://direct";

private:
    void Open();
    engine::HttpReply Answer(const engine::HttpRequest& request);

    ServerWorld world;
    std::optional<SparringHall> hall;
    std::optional<Servers> servers;
    std::set<ConnectionId> connections;

public:
    engine::DirectTransport transport;
};

}
