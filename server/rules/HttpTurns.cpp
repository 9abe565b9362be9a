// What players throw in a match over HTTP, and how they hear of it.
#include "common/lane/MatchThrowRecords.h"
#include "common/lane/ThrowTuning.h"
#include "common/lane/ThrowUtil.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/HttpProgress.h"
#include "server/rules/Judge.h"
#include "server/rules/Matches.h"

namespace game::server {

namespace {

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

constexpr double kShortestPause = 3; // seconds between two throws
constexpr double kLongestWait = 10;
constexpr double kAlmost = 4; // a turn that ends this many seconds early still counts as timed out
constexpr std::size_t kLongestAim = 8 << 10; // of a player who throws nothing

struct Place {
    HttpMatch& match;
    int seat;
    Side& mine;
};
std::optional<Place> PlaceOf(Visit& visit, const std::string& id) {
    const auto found = visit.store.lobby.httpMatches.find(id);
    if (found == visit.store.lobby.httpMatches.end() || !found->second.plan.Has(visit.me)) return {};
    const int seat = found->second.plan.SeatOf(visit.me);
    Side& mine = SideOf(found->second, seat);
    mine.hasBegun = true;
    return Place{found->second, seat, mine};
}

EErrorCode EndOf(const Place& place) { // None: it goes on, or has been played to its end
    if (!place.match.loser) return EErrorCode::None;
    return *place.match.loser == place.seat ? EErrorCode::PlayerDisconnected
                                            : EErrorCode::OpponentDisconnected;
}

bool MayThrow(const HttpMatch& match, const MatchStep& step, double now) {
    const Side& side = match.sides[std::size_t(step.player)];
    return side.next == step && (match.throws.empty() || now >= side.readyAt + kShortestPause);
}

ServerMsg<RoundEnterResponse> EnterTurn(Visit& visit, const RoundEnterRequest& request) {
    const auto place = PlaceOf(visit, request.matchUuid);
    if (!place || place->match.progress.IsOver()) return {EErrorCode::MatchOver};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    auto& [match, seat, mine] = *place;
    if (request.roundIndex < 1 || request.realRoundIndex < request.roundIndex)
        return {EErrorCode::WaitingResult};
    const MatchStep step{request.realRoundIndex - request.roundIndex, request.roundIndex, request.throwIndex,
                         seat};
    const double now = visit.store.world.now();
    if (!FindThrow(match, step)) { // else it is too late, as the game hears when it has thrown
        if (!MayThrow(match, step, now)) return {EErrorCode::WaitingResult};
        if (!mine.enteredAt) mine.enteredAt = now;
    }
    mine.rounds.try_emplace(request.realRoundIndex, now);
    const bool isFirst = !SideOf(match, 1 - seat).rounds.contains(request.realRoundIndex);
    return {.data = RoundEnterResponse{request.throwIndex == 1 && isFirst}};
}

// Whoever came first to a round watches later, so that both come to the next one together.
ServerMsg<WaitDelayResponse> TellDelay(Visit& visit, const WaitDelayRequest& request) {
    const auto place = PlaceOf(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    const auto& mine = place->mine.rounds;
    const auto& theirs = SideOf(place->match, 1 - place->seat).rounds;
    if (mine.empty()) return {.data = WaitDelayResponse{}}; // the server has begun anew since
    const auto& [round, since] = *mine.rbegin();
    const auto other = theirs.find(round);
    if (other == theirs.end()) {
        const bool hasThrown =
            std::ranges::any_of(place->match.throws, [&, round = round](const Throw& thrown) {
                return thrown.step.player != place->seat &&
                       thrown.step.roundIndex + thrown.step.replayCount == round;
            });
        if (!hasThrown) return {EErrorCode::WaitEvaluating};
        return {.data = WaitDelayResponse{}};
    }
    return {.data = WaitDelayResponse{float(std::clamp(other->second - since, 0., kLongestWait))}};
}

const char* FindFault(Visit& visit, const HttpMatch& match, const RoundThrowRequest& request, int standing) {
    if ((request.pinStatus & ~standing) != 0 || request.score != GameUtil::GetScore(request.pinStatus))
        return "pins that don't stand";
    const auto bytes = engine::FromBase64(visit.caller.record);
    if (bytes && bytes->size() > kLongestRecord) return "too long a record";
    const auto data = bytes ? GameUtil::UnpackThrowData<ThrowData>(*bytes) : std::nullopt;
    if (!data) return "no record";
    const PlaybackData record = ToPlayback(*data);
    const float most = visit.tables.tuning.bowling.velocityXMax,
                across = std::clamp(record.velocityX, -most, most); // the rest is the hand's
    const ToldThrow told{.thrown = {.velocityX = across,
                                    .velocityZ = record.veloctyZ,
                                    .acceleration = record.acceleration,
                                    .velocityXOffset = record.velocityX - across},
                         .from = record.ballThrowPos,
                         .releaseTime = record.releaseTime,
                         .finishTime = request.finishTime,
                         .standing = standing,
                         .pinStatus = request.pinStatus,
                         .record = {}};
    return game::server::FindFault(record, told, visit.tables, visit.Mine<Equipment>().owned,
                                   LaneOf(visit.tables, match.plan.configId, match.plan.pinShape));
}

ServerMsg<RoundThrowResponse> TakeThrow(Visit& visit, const RoundThrowRequest& request) {
    const auto place = PlaceOf(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    auto& [match, seat, mine] = *place;
    const MatchStep step{request.replayCount, request.roundIndex, request.throwIndex, seat};
    if (const Throw* known = FindThrow(match, step)) return {.data = RoundThrowResponse{known->isTimeout}};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    const double now = visit.store.world.now();
    if (!MayThrow(match, step, now)) return {EErrorCode::WaitingResult};
    if (!mine.enteredAt) mine.enteredAt = now; // the server has begun anew since
    Throw thrown{.step = step, .isTimeout = request.isTimeout};
    if (request.isTimeout)
        thrown.isSkipped = now < *mine.enteredAt + GameConfiguration().throwMaxTime - kAlmost;
    if (request.isTimeout && visit.caller.record.size() <= kLongestAim)
        thrown.record = visit.caller.record; // how the player has aimed
    if (!request.isTimeout) {
        const int standing = StandingPins(ScoresOf(match, seat), step.roundIndex, step.throwIndex);
        if (const char* fault = FindFault(visit, match, request, standing)) {
            if (!mine.doubtedAt)
                engine::LogWarning(engine::Concat("Player ", visit.me, " sent an impossible throw: ", fault));
            if (!mine.doubtedAt) mine.doubtedAt = now;
            return {EErrorCode::WaitingResult};
        }
        thrown.pinStatus = request.pinStatus;
        thrown.finishTime = request.finishTime;
        thrown.record = visit.caller.record;
    }
    CountThrow(match, std::move(thrown), now);
    KeepThrow(visit.store, match);
    return {.data = RoundThrowResponse{request.isTimeout}};
}

ServerMsg<ThrowDataResponse> TellThrow(Visit& visit, const ThrowDataRequest& request) {
    const auto place = PlaceOf(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    const Throw* thrown = FindThrow(
        place->match, {request.replayCount, request.roundIndex, request.throwIndex, 1 - place->seat});
    if (!thrown) return {EErrorCode::ThrowDataNotReceived};
    ThrowDataResponse reply{thrown->isTimeout, thrown->pinStatus, thrown->finishTime, {}};
    for (const char c : engine::FromBase64(thrown->record).value_or(""))
        reply.throwData.push_back(std::uint8_t(c));
    return {.data = std::move(reply)};
}

// Games ask for it once they have shown the end, or when their player leaves before it.
ServerMsg<MatchResultResponse> TellMatchResult(Visit& visit, const MatchResultRequest& request) {
    const auto place = PlaceOf(visit, request.uuid);
    if (place && !place->match.settledAt) {
        GiveUp(place->match, place->seat, EMatchEndReason::PlayerLeave);
        return {EErrorCode::MatchResultNotFinish};
    }
    const auto result = ResultOf(visit, request.uuid);
    if (!result) return {EErrorCode::MatchOver};
    return {.data = MatchResultResponse{
                .win = result->win,
                .counts = result->counts,
                .soloRewardInfo = result->soloRewardInfo,
                .tourRewardList = result->tourRewardList.value_or(std::vector<RewardItem>{}),
                .opponentEloScore = result->opponentEloScore,
                .leftFreeAwardCount = result->soloFreeAwardCount,
                .bigWinTotalReward = result->bigWinTotalReward,
                .eloSceneList = result->eloSceneList.value_or(std::vector<EloScene>{}),
                .isShort = result->isShort}};
}

}

Routes HttpTurnRoutes() {
    static constexpr Route routes[] = {
        {"BattleThrowBegin", Kind::Asks, Follow<EnterTurn>},
        {"BattleGetWaitTime", Kind::Asks, Follow<TellDelay>},
        {"BattleRoundThrow", Kind::Asks, Follow<TakeThrow>},
        {"BattleGetOpponentThrowData", Kind::Asks, Follow<TellThrow>},
        {"BattleSettleScore", Kind::Asks, Follow<TellMatchResult>},
    };
    return routes;
}

}
