#include "game/makers/ServerMatchControl.h"

#include "engine/base/Guard.h"
#include "game/core/log/GameLog.h"

namespace game {

namespace {
constexpr std::size_t kPlaces = 2;
std::atomic<int> lastConnectId = 0;
}

void ServerMatchControl::Search(const std::shared_ptr<PVPServer>& service,
                                const MatchSearchRequest& request) {
    const std::scoped_lock alone(lock);
    RegisterConnection(service);
    _playerInfoDict[service->_connectId] = request.userAttr;
    AddSearchPlayer(service->_connectId);
}

void ServerMatchControl::RegisterConnection(const std::shared_ptr<PVPServer>& service) {
    if (_services.size() < kPlaces) _services.push_back(service);
}

void ServerMatchControl::AddSearchPlayer(int connectId) {
    if (std::ranges::find(_searchPlayerIdList, connectId) != _searchPlayerIdList.end()) return;
    _searchPlayerIdList.push_back(connectId);
    if (_searchPlayerIdList.size() < kPlaces) return;
    GameLog::Log("Search complete.");
    TellEachOther();
}

void ServerMatchControl::TellEachOther() {
    // By now both places are taken: each search has taken one, if there was one left.
    for (std::size_t i = 0; i < kPlaces; i++) {
        const UserAttr& player = _playerInfoDict.at(_services[i]->_connectId);
        const WebMatchResponse found{.uuid = "pvp_test",
                                     .opponentInfo = player.playerInfo,
                                     .ballItem = player.ballItem,
                                     .pinItem = player.pinItem,
                                     .isFirst = i == 0};
        for (const auto& other : _services)
            if (other->_connectId != _services[i]->_connectId)
                other->SendData(Message(ResponseCommand::MatchSearch, found).ToBuffer());
    }
}

PVPServer::PVPServer(ServerMatchControl& control, engine::SocketHost::SendBytes send)
    : _connectId(++lastConnectId), control(control), send(std::move(send)) {
    GameLog::Log("WebSocket", "Server open", _connectId);
}

void PVPServer::OnMessage(std::string_view data) {
    GameLog::Log("WebSocket", "Server received message of", data.size(), "bytes");
    try {
        const auto header = NetMsgHelper::GetMessageHeader(data);
        if (!header) throw engine::Fault("it has no header, or nothing behind it");
        GameLog::Log("WebSocket", "HandleMessage", header->command);
        if (!header->IsCommand(RequestCommand::MatchSearch)) return;
        const auto search = NetMsgHelper::BufferToData<MatchSearchRequest>(data);
        if (!search || !search->body) throw engine::Fault("it is no search");
        control.Search(shared_from_this(), *search->body);
    } catch (const std::exception& error) {
        GameLog::LogError("WebSocket", "OnMessage error", error.what());
    }
}

void PVPServer::OnClose(const std::string& reason) {
    GameLog::Log("WebSocket", "-----Server Close", _connectId, "", reason);
}

}
