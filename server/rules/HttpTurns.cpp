// What games ask during a match over HTTP: they enter a turn, send what was thrown, and fetch the other
// player's throws. See HttpMatches.h.
#include "common/Find.h"
#include "common/lane/MatchThrowRecords.h"
#include "common/lane/ThrowUtil.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/HttpProgress.h"
#include "server/rules/Judge.h"
#include "server/rules/MatchResults.h"

namespace game::server {

namespace {

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

struct Place {
    HttpMatch& match;
    int seat;
    Side& mine;
    EErrorCode end{}; // what the game is told once somebody has given up
};

// Notes that the caller has come to the match. Nothing when there is none with this id, or it is of others.
std::optional<Place> ComeToMatch(Visit& visit, const std::string& id) {
    HttpMatch* match = FindIn(visit.store.lobby.httpMatches, id);
    if (!match || !match->plan.Has(visit.me)) return {};
    const int seat = match->plan.SeatOf(visit.me);
    Side& mine = SideOf(*match, seat);
    mine.hasBegun = true;
    Place place{*match, seat, mine};
    if (match->loser)
        place.end = match->loser == seat ? EErrorCode::PlayerDisconnected : EErrorCode::OpponentDisconnected;
    return place;
}

// ---- the player's own turn

bool MayThrow(const HttpMatch& match, const MatchStep& step, double now) {
    constexpr double kSecondsBetweenThrows = 3;
    const Side& side = SideOf(match, step.player);
    return side.next == step && (match.throws.empty() || now >= side.readyAt + kSecondsBetweenThrows);
}

ServerMsg<RoundEnterResponse> EnterTurn(Visit& visit, const RoundEnterRequest& request) {
    const auto place = ComeToMatch(visit, request.matchUuid);
    if (!place || place->match.progress.IsOver()) return {EErrorCode::MatchOver};
    if (place->end != EErrorCode::None) return {place->end};
    auto& [match, seat, mine, end] = *place;
    if (request.roundIndex < 1 || request.realRoundIndex < request.roundIndex)
        return {EErrorCode::WaitingResult};
    const MatchStep step{.replayCount = request.realRoundIndex - request.roundIndex,
                         .roundIndex = request.roundIndex,
                         .throwIndex = request.throwIndex,
                         .player = seat};
    const double now = visit.store.world.now();
    const bool isTooLate = FindThrow(match, step) != nullptr; // the game hears of it when it has thrown
    if (!isTooLate) {
        if (!MayThrow(match, step, now)) return {EErrorCode::WaitingResult};
        if (!mine.enteredAt) mine.enteredAt = now;
    }
    mine.rounds.try_emplace(request.realRoundIndex, now);
    const bool isFirst = !SideOf(match, 1 - seat).rounds.contains(request.realRoundIndex);
    return {.data = RoundEnterResponse{request.throwIndex == 1 && isFirst}};
}

// Why the throw can't have been like that; null: it can. `standing`: a mask of the pins before it.
const char* DescribeFault(Visit& visit, const HttpMatch& match, const RoundThrowRequest& request,
                          int standing) {
    if ((request.pinStatus & ~standing) != 0 || request.score != GameUtil::GetScore(request.pinStatus))
        return "pins that don't stand";
    const auto bytes = engine::FromBase64(visit.caller.record);
    if (bytes && bytes->size() > kLongestRecord) return "too long a record";
    const auto data = bytes ? GameUtil::UnpackThrowData<ThrowData>(*bytes) : std::nullopt;
    if (!data) return "no record";
    const PlaybackData record = ToPlayback(*data); // all that is sent of a throw, from which `told` follows
    const float most = visit.tables.tuning.bowling.velocityXMax;
    const float across = std::clamp(record.velocityX, -most, most); // the rest is how the hand has drifted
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
    return FindFault(record, told, visit.tables, visit.Mine<Equipment>().owned,
                     LaneOf(visit.tables, match.plan.configId, match.plan.pinShape));
}

// What the request tells of a throw; nothing: it can't have been like that. Notes when this began. For a
// while, the throw may be sent again, since it may only have been damaged on its way.
std::optional<Throw> CheckThrow(Visit& visit, const Place& place, const MatchStep& step,
                                const RoundThrowRequest& request) {
    const int standing = StandingPins(ScoresOf(place.match, place.seat), step.roundIndex, step.throwIndex);
    const char* fault = DescribeFault(visit, place.match, request, standing);
    if (!fault)
        return Throw{.step = step,
                     .pinStatus = request.pinStatus,
                     .finishTime = request.finishTime,
                     .record = std::string(visit.caller.record)};
    if (!place.mine.doubtedAt) {
        engine::LogWarning(engine::Concat("Player ", visit.me, " sent an impossible throw: ", fault));
        place.mine.doubtedAt = visit.store.world.now();
    }
    return {};
}

// A turn without a throw, which began at `enteredAt`. The record tells how the player has aimed.
Throw MissedTurn(const Visit& visit, const MatchStep& step, double enteredAt) {
    constexpr double kSecondsTooEarly = 4; // a turn that ends earlier was skipped
    constexpr std::size_t kLongestAim = 8 << 10;
    Throw missed{.step = step, .isTimeout = true};
    missed.isSkipped = visit.Moment() < enteredAt + kSecondsOfHttpTurn - kSecondsTooEarly;
    if (visit.caller.record.size() <= kLongestAim) missed.record = visit.caller.record;
    return missed;
}

ServerMsg<RoundThrowResponse> HearThrow(Visit& visit, const RoundThrowRequest& request) {
    const auto place = ComeToMatch(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    auto& [match, seat, mine, end] = *place;
    const MatchStep step{request.replayCount, request.roundIndex, request.throwIndex, seat};
    if (const Throw* known = FindThrow(match, step)) return {.data = RoundThrowResponse{known->isTimeout}};
    if (place->end != EErrorCode::None) return {place->end};
    const double now = visit.store.world.now();
    if (!MayThrow(match, step, now)) return {EErrorCode::WaitingResult};
    if (!mine.enteredAt) mine.enteredAt = now; // the server has begun anew since
    std::optional<Throw> thrown = request.isTimeout ? MissedTurn(visit, step, *mine.enteredAt)
                                                    : CheckThrow(visit, *place, step, request);
    if (!thrown) return {EErrorCode::WaitingResult};
    TakeThrow(visit.store, match, *std::move(thrown), now);
    return {.data = RoundThrowResponse{request.isTimeout}};
}

// ---- the other player's

bool HasThrownIn(const HttpMatch& match, int seat, int round) {
    return std::ranges::any_of(match.throws, [&](const Throw& thrown) {
        return thrown.step.player == seat && RealRound(thrown.step) == round;
    });
}

// How long the game waits before it shows the other player's throws. Whoever came first to a round watches
// later, so that both come to the next one together.
ServerMsg<WaitDelayResponse> TellDelay(Visit& visit, const WaitDelayRequest& request) {
    constexpr double kMostSeconds = 10;
    const auto place = ComeToMatch(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    if (place->end != EErrorCode::None) return {place->end};
    const int opponent = 1 - place->seat;
    const auto& mine = place->mine.rounds;
    const auto& theirs = SideOf(place->match, opponent).rounds;
    if (mine.empty()) return {.data = WaitDelayResponse{}}; // the server has begun anew since
    const auto& [round, since] = *mine.rbegin();
    const auto other = theirs.find(round);
    if (other == theirs.end()) {
        if (!HasThrownIn(place->match, opponent, round)) return {EErrorCode::WaitEvaluating};
        return {.data = WaitDelayResponse{}};
    }
    return {.data = WaitDelayResponse{float(std::clamp(other->second - since, 0., kMostSeconds))}};
}

ServerMsg<ThrowDataResponse> TellThrow(Visit& visit, const ThrowDataRequest& request) {
    const auto place = ComeToMatch(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    if (place->end != EErrorCode::None) return {place->end};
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
    const auto place = ComeToMatch(visit, request.uuid);
    if (place && !place->match.settledAt) { // it may have been played to its end: then GiveUp does nothing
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

// However often one arrives, it changes the match once. So no reply has to be kept.
static constexpr Route kHttpTurnRoutes[] = {
    {"BattleThrowBegin", Kind::Asks, Follow<EnterTurn>},
    {"BattleGetWaitTime", Kind::Asks, Follow<TellDelay>},
    {"BattleRoundThrow", Kind::Asks, Follow<HearThrow>},
    {"BattleGetOpponentThrowData", Kind::Asks, Follow<TellThrow>},
    {"BattleSettleScore", Kind::Asks, Follow<TellMatchResult>},
};
Routes HttpTurnRoutes() { return kHttpTurnRoutes; }

}
