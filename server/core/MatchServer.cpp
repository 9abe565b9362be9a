#include "server/core/MatchServer.h"

#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"

namespace game::server {

namespace {

// Until there are matches and clubs. Actions that aren't here expect no reply.
struct Refusal {
    const char* action;
    EErrorCode status;
    const char* record = nullptr;
};
constexpr Refusal kRefusals[] = {
    {"MatchSearch", EErrorCode::MatchFailed},
    {"MatchSearchCancel", EErrorCode::None, R"({"cancelSuccess":true})"},
    {"RoundEnter", EErrorCode::MatchOver},
    {"ThrowBall", EErrorCode::MatchOver},
    {"UploadThrowData", EErrorCode::MatchOver},
    {"RemoteRoundEnter", EErrorCode::MatchOver},
    {"RemoteRoundCheck", EErrorCode::MatchOver},
    {"MatchResult", EErrorCode::MatchOver},
    {"LeaveMatch", EErrorCode::None},
    {"FriendChallengeReady", EErrorCode::ChallengeExpired},
    {"SyncMatchData", EErrorCode::MatchOver},
    {"SyncChatList", EErrorCode::ClubPlayerNoJoin},
    {"SendMessage", EErrorCode::ClubPlayerNoJoin},
};

}

void MatchServer::OnOpened(ConnectionId connection, std::string_view token) {
    PlayerId player = 0;
    engine::RunGuarded("match server", [&] { player = store.PlayerOf(token); });
    if (!player) return wire.close(connection);
    if (auto seat = seats.find(player); seat != seats.end()) {
        players.erase(seat->second);
        wire.close(seat->second);
    }
    seats[player] = connection;
    players[connection] = player;
}

void MatchServer::OnReceived(ConnectionId connection, std::string_view frame) {
    if (!players.contains(connection)) return;
    const auto request = NetMsgHelper::Deserialize<RequestWrapper>(frame);
    if (!request) return;
    engine::RunGuarded("match server", [&] { Answer(connection, *request); });
}

void MatchServer::OnClosed(ConnectionId connection) {
    auto player = players.find(connection);
    if (player == players.end()) return;
    seats.erase(player->second);
    players.erase(player);
}

void MatchServer::Answer(ConnectionId connection, const RequestWrapper& request) {
    auto refusal = std::ranges::find(kRefusals, request.action, &Refusal::action);
    if (refusal == std::end(kRefusals)) return;
    ResponseWrapper reply{
        .action = request.action, .status = refusal->status, .requestId = request.requestId};
    if (refusal->record) reply.data = NetMsgHelper::GetEncryptedData(refusal->record);
    wire.send(connection, engine::WriteJson(reply));
}

}
