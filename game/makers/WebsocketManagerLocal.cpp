/*
 * Holds both ends of a match search on one machine: a small server that this game may host, and a
 * client connection to whichever game hosts it. InitializeServer sets the port that Url is built
 * from, so it comes before EstablishConnection when another port than the default is wanted.
 * Requests leave through Send as a command with its record. Answers arrive in Receive, which reads
 * the header first and turns the body into match data and signals.
 */
#include "game/makers/WebsocketManagerLocal.h"

#include "common/records/MatchFrames.h"
#include "engine/net/WebSocket.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/ServerMatchControl.h"

namespace game {

namespace {
constexpr const char* LOG_TAG = "WebSocket";
}

// Constructor and destructor are defined here because the header only declares ServerMatchControl,
// and a unique_ptr needs the whole type to delete it.
WebsocketManagerLocal::WebsocketManagerLocal() = default;
WebsocketManagerLocal::~WebsocketManagerLocal() = default;

// ---- the server

bool WebsocketManagerLocal::InitializeServer(int wanted) {
    port = wanted; // also when another game hosts there
    // The old server must go first: its PVPServers hold a reference to the control that the next
    // line replaces.
    _wsserver.reset();
    control = std::make_unique<ServerMatchControl>();
    try {
        _wsserver = std::make_unique<engine::SocketHost>(
            engine::SocketHostOptions{
                .port = wanted, .path = SERVICE_PATH, .largestMessage = NetMsgHelper::kLargestTestFrame},
            [control = control.get()](engine::SocketHost::SendBytes send) {
                // Each PVPServer has its own way to send, but all share one control, through which
                // their players can be matched.
                return std::make_shared<PVPServer>(*control, std::move(send));
            });
    } catch (const std::exception& error) {
        GameLog::LogError(LOG_TAG, engine::Concat("No server on port ", wanted, ": ", error.what()));
        // No server is left then, but `port` still names the wanted one, so that Url leads to the
        // game that hosts there.
        return false;
    }
    // Takes the port that the host reports, since clients connect to this one.
    port = _wsserver->Port();
    GameLog::Log(LOG_TAG, "Listening on port",
                 engine::Concat(port, ", and providing WebSocket services:\n- ", SERVICE_PATH));
    return true;
}

std::string WebsocketManagerLocal::Url() const {
    return engine::Concat("ws://127.0.0.1:", port, SERVICE_PATH);
}

// ---- the connection

// The callbacks may refer to this object: it owns the connection, and none comes after that has ended.
void WebsocketManagerLocal::EstablishConnection() {
    // An attempt that hasn't opened yet counts too; only IsConnected asks whether it is open.
    if (_connect) return;
    const auto onClosed = [this](const std::string& reason) {
        GameLog::Log(LOG_TAG, "Connection close", reason);
        _connect.reset(); // so that it can be tried again. A connection may be destroyed in this last call.
    };
    _connect = engine::OpenWebSocket(Url(), {},
                                     {.opened = [] { GameLog::Log(LOG_TAG, "Connection open"); },
                                      .received = [](const std::string& frame) { Receive(frame); },
                                      .closed = onClosed});
}

template <class T> void WebsocketManagerLocal::Send(RequestCommand command, const T& body) {
    // The record's type isn't checked against the command, which is what lets OnTestRequest send a
    // wrong one.
    if (_connect) _connect->SendBytes(Message<T>(command, body).ToBuffer());
}
void WebsocketManagerLocal::OnSearchMatchRequest(const MatchSearchRequest& request) {
    Send(RequestCommand::MatchSearch, request);
}
void WebsocketManagerLocal::OnPrepareAdjustRequest(const PrepareAdjuestRequest& request) {
    Send(RequestCommand::PrepareAdjust, request);
}
void WebsocketManagerLocal::OnTestRequest() {
    Send(RequestCommand::MatchSearch, // which has another record
         TestRequest{.requestPlayer = Player().playerIdInfo(),
                     .matchId = 1312,
                     .matchUuid = "asdasdas",
                     .win = true,
                     .position = 1234.2522f});
}

MatchSearchRequest WebsocketManagerLocal::OwnSearch(EMatchType type) {
    const PlayerInfoInMatch player = MatchInfoKeeper::LocalPlayer();
    return {.requestPlayer = Player().playerIdInfo(),
            .userAttr = {.playerInfo = player.Info,
                         .ballItem = player.Ball.value_or(EquipItem{}),
                         .pinItem = player.Pin.value_or(EquipItem{})},
            .matchType = type};
}

void WebsocketManagerLocal::Receive(const std::string& frame) {
    const auto header = NetMsgHelper::GetMessageHeader(frame);
    if (!header) return GameLog::LogError(LOG_TAG, "Receive message error, it has", frame.size(), "bytes");
    GameLog::Log(LOG_TAG, "Client receive command", header->command);
    if (header->IsCommand(ResponseCommand::PrepareAdjust)) {
        const auto adjust = NetMsgHelper::BufferToData<WebAdjustResponse>(frame);
        if (adjust && adjust->body) SignalMgr::Raise<EGameEvent::WebPrepareAdjust>(*adjust->body);
    } else if (header->IsCommand(ResponseCommand::MatchSearch)) {
        const auto match = NetMsgHelper::BufferToData<WebMatchResponse>(frame);
        if (!match || !match->body) return;
        const WebMatchResponse& found = *match->body;
        Match().SetMatchInfo(found.uuid, found.matchConfigId, MatchInfoKeeper::LocalPlayer(),
                             {.Info = found.opponentInfo, .Ball = found.ballItem, .Pin = found.pinItem});
        SignalMgr::Raise<EGameEvent::WebMatchSuccess>(EErrorCode(header->status));
    } else {
        GameLog::LogError(LOG_TAG, "unknown command", header->command);
    }
}

}
