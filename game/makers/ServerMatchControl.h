// The server's side of the makers' local match (see WebsocketManagerLocal): it pairs the first two players
// who search, and tells each about the other: again whenever somebody else searches, who gets no place.
#pragma once
#include "common/wire/MatchTestFrames.h"
#include "engine/net/SocketHost.h"

#include <mutex>

namespace game {

class PVPServer;

class ServerMatchControl {
public:
    void Search(const std::shared_ptr<PVPServer>& service, const MatchSearchRequest& request); // any thread

private:
    void RegisterConnection(const std::shared_ptr<PVPServer>& service);
    void AddSearchPlayer(int connectId);
    void TellEachOther();

    std::mutex lock; // for all below
    // The connections of the two places, which they keep. Each search takes one: whoever searches twice
    // before anybody else has both, and nobody ever hears of another player.
    std::vector<std::shared_ptr<PVPServer>> _services;
    std::vector<int> _searchPlayerIdList;    // numbers of all connections that have searched, in that order
    std::map<int, UserAttr> _playerInfoDict; // who searches, by the connection's number
};

// One player's connection to the server.
class PVPServer final : public engine::SocketService, public std::enable_shared_from_this<PVPServer> {
public:
    PVPServer(ServerMatchControl& control, engine::SocketHost::SendBytes send);
    void OnMessage(std::string_view data) override;
    void OnClose(const std::string& reason) override;
    void SendData(std::string bytes) const { send(std::move(bytes)); }
    const int _connectId;

private:
    ServerMatchControl& control;
    const engine::SocketHost::SendBytes send;
};

}
