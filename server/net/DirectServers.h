// Both servers in the process of a game, for tests and tools. Requests reach them without a network, on the
// game's clock, through `transport`, which can lose or garble replies.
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
    // The servers' clock begins at `world.now()`, and goes on with the game's.
    explicit DirectServers(ServerWorld world);
    void Restart(); // as after a crash: connections break, the database stays

    Servers& Now() { return *servers; }                      // until the next restart
    static constexpr const char* kAddress = "http://direct"; // with which all URLs of games begin

    // ---- what tests and tools can change, and see

    double ahead = 0;                   // seconds by which the servers' clock is ahead of the game's
    std::optional<EErrorCode> refusal;  // if set, the answer to all requests that would change something
    std::vector<std::string> downloads; // all so far: "GET /files/Elo.json"
    // Raised before each request, with its body, and after each answer, by all servers that there will be.
    static inline engine::Event<const Route&, const std::string&> asked;
    static inline engine::Event<const Route&, EErrorCode> answered;

private:
    engine::DirectServer EntryPoints();
    void Open();
    engine::HttpReply Answer(const engine::HttpRequest& request);

    ServerWorld world;
    // Both are there from the constructor on.
    std::optional<SparringHall> hall;
    std::optional<Servers> servers;
    std::set<ConnectionId> connections; // that are open

public:
    engine::DirectTransport transport; // the last member: it uses all of the above
};

}
