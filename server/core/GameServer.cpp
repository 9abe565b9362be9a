#include "server/core/GameServer.h"

#include "common/Find.h"
#include "common/records/CommonRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Times.h"
#include "server/rules/UsableTime.h"
#include "server/store/Replies.h"

namespace game::server {

namespace {

// The JSON of a ServerMsg.
std::string Text(const Outcome& outcome) {
    return engine::Concat("{\"status\":", int(outcome.status), ",\"data\":", outcome.record.value_or("null"),
                          '}');
}

bool ComesWithOtherTables(const Store& store, std::string_view request) {
    const auto head = NetMsgHelper::ReadRequest<PlayerRequest>(request);
    return head && HasOtherTables(store.tables, head->requestPlayer);
}

}

GameServer::GameServer(Store& store) : store(store) { NoteSeasonLength(store); }

std::string GameServer::Answer(const Call& call) {
    std::string answer = Text({EErrorCode::ServerInnerError}); // if the rule throws
    engine::RunGuarded("game server", [&] {
        const Route* route = FindRoute(call.path);
        answer = route ? AnswerRoute(*route, call) : Text({EErrorCode::Unknow});
    });
    return NetMsgHelper::GetEncryptedData(answer);
}

std::string GameServer::AnswerRoute(const Route& route, const Call& call) {
    const auto envelope = NetMsgHelper::ReadRequest<RequestParameter>(call.body);
    const auto request = envelope ? NetMsgHelper::DecodeRequest(envelope->data) : std::nullopt;
    if (!request) return Text({EErrorCode::DeserializeFailed});

    const AskedRequest asked{.token = Sha256Hex(call.token),
                             .route = route.key,
                             .id = envelope->requestId,
                             .digest = Sha256Hex(*request)};
    // This needs no valid sign-in: who has signed in anew may still ask what became of an earlier request.
    if (IsDoneOnce(route.kind))
        if (const auto reply = FindReply(store.database, asked)) return *reply;

    const PlayerId player = store.PlayerOf(call.token);
    if (!player && route.kind != Kind::Open)
        return Text({EErrorCode::NetworkError}); // games then offer to sign in again
    if (player) store.lobby.lastSeen[player] = store.world.now();
    if (player && !call.from.empty()) store.lobby.addresses[player] = call.from;

    Transaction change(store.database);
    if (route.kind == Kind::Changes && ComesWithOtherTables(store, *request))
        return Text({EErrorCode::ConfigChanged});
    const std::string record = envelope->extraData.value_or("");
    Visit visit(store, {.player = player,
                        .token = call.token,
                        .address = call.address,
                        .requestId = envelope->requestId,
                        .from = call.from,
                        .record = record});
    const Outcome outcome = route.rule.answer(visit, *request);
    const std::string answer = Text(outcome);
    if (outcome.status != EErrorCode::None && !visit.keepsAnyway) return answer; // and nothing has changed
    visit.Save();
    if (IsDoneOnce(route.kind)) KeepReply(store.database, asked, answer);
    change.Commit();
    return answer;
}

HttpAnswer GameServer::AnswerHttp(std::string_view method, const Call& call) {
    if (method == "POST") return {.body = std::make_shared<std::string>(Answer(call))};
    if (method != "GET" && method != "HEAD") return {.status = 405};
    const OfferedFile* file = FindFile(call.path);
    if (!file) return {.status = 404};
    return {.body = file->content};
}

const OfferedFile* GameServer::FindFile(std::string_view path) const {
    if (!path.starts_with(kFileFolder)) return nullptr;
    path.remove_prefix(kFileFolder.size());
    return FindBy(store.tables.Files(), path, &OfferedFile::name);
}

void GameServer::Step() {
    constexpr double kMinute = 60;
    const auto now = double(store.world.Date());
    engine::RunGuarded("care of the database", [&] { store.database.Maintain(now); });
    if (!store.IsOwnServer() && std::abs(now - countedAt) >= kMinute) { // the clock may be set back
        countedAt = now;
        engine::RunGuarded("usable time", [&] { CountUsableTime(store); });
    }
    engine::RunGuarded("seasons", [&] {
        const bool isSetAnew = SeasonLength(Visit(store, {})) != store.world.seasonLength;
        if (isSetAnew) NoteSeasonLength(store);
    });
    engine::RunGuarded("old replies",
                       [&] { ForgetRepliesBefore(store.database, std::int64_t(now - double(kDay))); });
}

}
