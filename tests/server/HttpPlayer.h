// A game that plays a match over HTTP, for tests of the servers. It throws like a sparring partner. Whoever
// uses it says when it does each thing, and sets `round`, `thrown` and `replay` before.
#pragma once
#include "common/lane/MatchThrowRecords.h"
#include "common/lane/ThrowUtil.h"
#include "common/records/Envelopes.h"
#include "common/records/LoginRecords.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "server/core/GameServer.h"
#include "server/rules/MatchLane.h"
#include "server/rules/Rows.h"
#include "server/sparring/Bowler.h"
#include "server/store/Route.h"
#include "tests/server/Answered.h"

namespace game::server {

// Plays one side of a match by calling the game server's Answer directly, with the same wrapped
// requests that a game would send. Signing in happens in the constructor; then Search finds a
// match and sets up the score, and for each throw come Enter, Throw and Upload. Throw only makes a
// record, and Upload sends it and notes its pins in `scores`, from which the next Throw learns
// what still stands. Moving `round`, `thrown` and `replay` on is left to the caller, and all
// requests about a throw read them.
class HttpPlayer {
public:
    // `server`: gives the one that answers now, since tests start it anew. `error`: how badly the player
    // throws; 0 is perfect.
    HttpPlayer(std::function<GameServer&()> server, const ServerTables& tables, const std::string& device,
               float error, std::uint64_t seed)
        : server(std::move(server)), tables(tables), bowler(tables, error, Luck(seed)) {
        // Sent with an empty token, as there is none before this answer. A refused sign-in throws
        // here, so a player that exists is signed in.
        account = Ask<LoginResponse>("UserLogin", LoginRequest{.deviceId = device}).data.value();
        token = account.token;
    }

    // The request is encrypted into `data`, and a `record` travels beside it as extra data. Each
    // call takes a new number, the first being 1001, so asking twice makes two requests and not a
    // repeat of one.
    template <class Reply, class Request> Answered<Reply> Ask(std::string_view route, const Request& request,
                                                              std::optional<std::string> record = {}) {
        const RequestParameter parameter{.data = NetMsgHelper::SerializeAndEncrypt(request),
                                         .requestId = ++requests,
                                         .extraData = std::move(record)};
        return Answered<Reply>(server().Answer({.path = engine::Concat(kRouteFolder, route),
                                                .token = token,
                                                .body = engine::WriteJson(parameter)}));
    }

    // ---- before a match
    Answered<MatchResponse> Search() {
        auto found = Ask<MatchResponse>("MatchPlayer", MatchRequest{});
        // Without a match the old one, its scores and the place in it stay as they were, and the
        // caller can search again.
        if (!found.data) return found;
        match = *found.data;
        scores = BowlingScoreKeeper(RowOf<EloData>(tables, match.matchConfigId).round);
        round = thrown = 1;
        replay = 0;
        return found;
    }

    // ---- its turn
    Answered<RoundEnterResponse> Enter() {
        return Ask<RoundEnterResponse>("BattleThrowBegin",
                                       RoundEnterRequest{.matchUuid = match.uuid,
                                                         .roundIndex = round,
                                                         .throwIndex = thrown,
                                                         .realRoundIndex = round + replay});
    }
    ThrowData Throw() {
        const MatchLane lane = LaneOf(tables, match.matchConfigId, match.pinShape);
        // Depends on the throws uploaded so far: a second throw that is made before the first is
        // uploaded would still see the first one's pins.
        const int standing = StandingPins(scores, round, thrown);
        const auto isBall = [&](const EquipItem& item) {
            return RowOf<EquipmentData>(tables, item.id).equipType == EquipType::Ball;
        };
        // Takes the first ball that the account had at sign-in, and needs one to be there, since
        // the result isn't checked.
        const EquipItem& ball = *std::ranges::find_if(account.ownedEquipList, isBall); // all begin with some
        constexpr float kAimed = 5;
        ThrowData record = ToThrowData(
            ThrowRecorder(bowler.Throw(bowler.Aim(ball, lane, standing), ball, lane, standing, kAimed))
                .Run());
        // The choices of a player at the screen are filled in with small fixed values. The last
        // point of the adjustment takes the record's own x, so that it ends where the ball is
        // thrown.
        record.chooseBallIndexList = {0, 1, 2};
        record.chooseDataList = {{0, 1}};
        record.adjustDataList = {{.ballAdjustData = {{0, 2}, {record.ballThrowPos.x, 3}}}};
        return record;
    }
    Answered<RoundThrowResponse> Upload(const ThrowData& record, bool isTimeout = false) {
        const RoundThrowRequest request{.matchUuid = match.uuid,
                                        .roundIndex = round,
                                        .throwIndex = thrown,
                                        .isTimeout = isTimeout,
                                        .pinStatus = record.pinStatus,
                                        .score = record.GetThrowScore(),
                                        .finishTime = record.finishTime,
                                        .replayCount = replay};
        // The request has the throw's result, and the whole packed record goes along as Base64
        // text.
        auto answer = Ask<RoundThrowResponse>("BattleRoundThrow", request,
                                              engine::ToBase64(GameUtil::PackThrowData(record)));
        // The server's word on the timeout counts, not `isTimeout`: a throw that it calls late is
        // noted with a mask of 0, whatever the record says. Without data in the answer nothing is
        // noted, so the same throw can be uploaded again.
        if (answer.data) scores.SetScoreMask(round, thrown, answer.data->isTimeout ? 0 : record.pinStatus);
        return answer;
    }

    // ---- what the other one has thrown, in the same round
    Answered<ThrowDataResponse> Fetch(int index) {
        // `index` is the other player's throw and needn't be `thrown`, but the round is the one
        // that this player is in.
        return Ask<ThrowDataResponse>("BattleGetOpponentThrowData", ThrowDataRequest{.matchUuid = match.uuid,
                                                                                     .roundIndex = round,
                                                                                     .throwIndex = index,
                                                                                     .replayCount = replay});
    }
    Answered<MatchResultResponse> Result() {
        return Ask<MatchResultResponse>("BattleSettleScore", MatchResultRequest{.uuid = match.uuid});
    }

    LoginResponse account;
    std::string token;
    MatchResponse match;
    // Has no rounds until Search replaces it by one with the number of rounds of the match's table
    // row.
    BowlingScoreKeeper scores{0};
    int round = 1, thrown = 1, replay = 0; // from 1; `replay` counts the rounds after a tie

private:
    const std::function<GameServer&()> server;
    // Kept by reference, so the tables must outlive the player.
    const ServerTables& tables;
    Bowler bowler;
    int requests = 1000;
};

}
