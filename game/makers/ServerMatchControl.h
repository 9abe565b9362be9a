// The local match server's side: whoever searches first is paired with the next one.
#pragma once
#include "common/wire/MatchTestFrames.h"
#include "engine/net/SocketHost.h"

#include <mutex>

namespace game {

class PVPServer;

class ServerMatchControl {
public:
    // On any thread; the whole of it happens alone.
    void Search(const std::shared_ptr<PVPServer>& service, const MatchSearchRequest& request);

private:
    void RegisterConnection(const std::shared_ptr<PVPServer>& service);
    void AddSearchPlayer(int connectId);

    std::mutex lock;
    std::vector<std::shared_ptr<PVPServer>> _services; // two; who searches again takes the second place too
    std::vector<int> _searchPlayerIdList;              // connections, as they came
    std::map<int, UserAttr> _playerInfoDict;           // of those with a place
};

// One connection.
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
