// The match server without its network: told of connections and frames, it answers through `wire`.
#pragma once
#include "common/records/Envelopes.h"
#include "server/store/Store.h"

#include <functional>
#include <map>

namespace game::server {

using ConnectionId = int;

struct Wire {
    std::function<void(ConnectionId, std::string frame)> send;
    std::function<void(ConnectionId)> close; // OnClosed needn't follow
};

class MatchServer {
public:
    MatchServer(Store& store, Wire wire) : store(store), wire(std::move(wire)) {}

    void OnOpened(ConnectionId connection, std::string_view token);
    void OnReceived(ConnectionId connection, std::string_view frame);
    void OnClosed(ConnectionId connection);

private:
    void Answer(ConnectionId connection, const RequestWrapper& request);

    Store& store;
    Wire wire;
    // A player's newest connection; what an older one does no longer counts.
    std::map<PlayerId, ConnectionId> seats;
    std::map<ConnectionId, PlayerId> players;
};

}
