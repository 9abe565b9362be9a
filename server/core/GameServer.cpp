#include "server/core/GameServer.h"

#include "common/records/CommonRecords.h"
#include "common/wire/DecodeRequest.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Times.h"
#include "server/rules/UsableTime.h"
#include "server/store/Replies.h"

namespace game::server {

namespace {

std::string Text(const Outcome& outcome) { // a ServerMsg
    return engine::Concat("{\"status\":", int(outcome.status), ",\"data\":", outcome.record.value_or("null"),
                          '}');
}

}

GameServer::GameServer(Store& store) : store(store) { NoteSeasonLength(store); }

std::string GameServer::Answer(const Call& call) {
    std::string answer = Text({EErrorCode::ServerInnerError});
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

    const std::string token = Sha256Hex(call.token);
    const std::int64_t requestId = envelope->requestId;
    // Numbers come again some day, so that only the same request is a repeated one.
    const std::string asked = Sha256Hex(*request);
    // Also whoever has signed in anew may still ask what became of a request.
    if (IsDoneOnce(route.kind))
        if (auto reply = store.database.Text(
                "SELECT body FROM reply WHERE token = ? AND route = ? AND request = ? AND asked = ?",
                {token, route.key, requestId, asked}))
            return *reply;
    const PlayerId player = store.PlayerOf(call.token);
    // Clients then offer to sign in again.
    if (!player && route.kind != Kind::Open) return Text({EErrorCode::NetworkError});

    if (player) store.lobby.lastSeen[player] = store.world.now();
    if (player && !call.from.empty()) store.lobby.addresses[player] = call.from;
    Transaction change(store.database);
    if (route.kind == Kind::Changes)
        if (const auto head = NetMsgHelper::ReadRequest<PlayerRequest>(*request);
            head && HasOtherTables(store.tables, head->requestPlayer))
            return Text({EErrorCode::ConfigChanged});

    const std::string record = envelope->extraData.value_or("");
    Visit visit(store, {player, call.token, call.address, envelope->requestId, call.from, record});
    const Outcome outcome = route.rule.answer(visit, *request);
    const std::string answer = Text(outcome);
    if (outcome.status != EErrorCode::None && !visit.keepsAnyway) return answer; // and nothing has changed
    visit.Save();
    if (IsDoneOnce(route.kind)) {
        // Bytes of each player's latest: games repeat only what they still wait for.
        constexpr std::int64_t kKept = 64 << 10, kEach = 500; // each takes that much besides
        store.database.Run(
            "INSERT OR REPLACE INTO reply (token, route, request, at, body, asked) VALUES (?, ?, ?, ?, ?, ?)",
            {token, route.key, requestId, kStillAsked, answer, asked});
        store.database.Run(
            "DELETE FROM reply WHERE rowid IN (SELECT rowid FROM (SELECT rowid,"
            " sum(length(body) + ?) OVER (ORDER BY rowid DESC ROWS BETWEEN UNBOUNDED"
            " PRECEDING AND 1 PRECEDING) AS later FROM reply WHERE token = ?) WHERE later > ?)",
            {kEach, token, kKept});
    }
    change.Commit();
    return answer;
}

HttpAnswer GameServer::AnswerHttp(std::string_view method, const Call& call) {
    if (method == "POST") return {.body = std::make_shared<std::string>(Answer(call))};
    if (method != "GET" && method != "HEAD") return {405};
    const OfferedFile* file = FindFile(call.path);
    if (!file) return {404};
    return {.body = file->content};
}

const OfferedFile* GameServer::FindFile(std::string_view path) const {
    if (!path.starts_with(kFileFolder)) return nullptr;
    path.remove_prefix(kFileFolder.size());
    auto file = std::ranges::find(store.tables.Files(), path, &OfferedFile::name);
    return file == store.tables.Files().end() ? nullptr : &*file;
}

void GameServer::Step() {
    constexpr double day = 24 * 3600;
    const auto now = double(store.world.Date());
    engine::RunGuarded("care of the database", [&] { store.database.Maintain(now); });
    constexpr double kMinute = 60;
    if (!store.IsOwnServer() && std::abs(now - countedAt) >= kMinute) {
        countedAt = now;
        engine::RunGuarded("usable time", [&] { CountUsableTime(store); });
    }
    engine::RunGuarded("seasons", [&] {
        if (SeasonLength(Visit(store, {})) != store.world.seasonLength) NoteSeasonLength(store);
    });
    engine::RunGuarded("old replies", [&] { // a few each time, since players wait
        store.database.Run(
            "DELETE FROM reply WHERE rowid IN (SELECT rowid FROM reply WHERE at < ? LIMIT 100)",
            {std::int64_t(now - day)});
    });
}

}
