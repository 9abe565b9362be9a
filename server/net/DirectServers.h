// Both servers in this process, for tests and tools: the game's requests reach them without a network, on its
// clock, through `transport`, which can lose or garble replies.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/base/Event.h"
#include "engine/net/DirectTransport.h"
#include "server/sparring/SparringHall.h"

#include <set>

namespace game::server {

struct Route;

class DirectServers {
public:
    explicit DirectServers(ServerWorld world); // begins at the time of its clock, then follows the game's
    void Restart();                            // as after a crash: connections break, the folder stays

    Servers& Now() { return *servers; } // valid until the next restart
    std::vector<std::string> downloads; // all requests so far: "GET /files/Elo.json"
    double ahead = 0;                   // seconds by which the servers' clock is ahead
    static inline engine::Event<const Route&, const std::string&> asked; // before each request, with its body
    static inline engine::Event<const Route&, EErrorCode> answered;
    std::optional<EErrorCode> refusal; // as long as it's set, of all that would change something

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
