#include "server/rules/HttpMatches.h"

#include "common/lane/MatchThrowRecords.h"
#include "common/lane/ThrowTuning.h"
#include "common/lane/ThrowUtil.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Judge.h"
#include "server/rules/Matches.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

// Seconds.
constexpr double kSearchPatience = 12; // games ask every second
constexpr double kShortestPause = 3;   // between two throws
constexpr double kForThrow = 25;       // from the end of a turn's time until its record must have come
constexpr double kForWatch = 30;       // that a game shows one throw of the other player, at most
constexpr double kForLane = 60;        // to load one, or to show what one has thrown
constexpr double kLongestAway = 45;
constexpr double kToMend = 5; // a record may have been damaged on its way
constexpr double kLongestWait = 10;
constexpr double kMemory = 300;                // for games that still show the end
constexpr std::size_t kLongestRecord = 90'000; // bytes, three times that of a throw that fells all; games
                                               // read no more values
constexpr int kMostMissed = 4, kFewTurns = 4;

// ---- how far a match is

Side& SideOf(HttpMatch& match, int seat) { return match.sides[std::size_t(seat)]; }

const Throw* Find(const HttpMatch& match, const MatchStep& step) {
    const auto found = std::ranges::find(match.throws, step, &Throw::step);
    return found == match.throws.end() ? nullptr : &*found;
}

// With the throws that wait for the other player's.
BowlingScoreKeeper ScoresOf(const HttpMatch& match, int seat) {
    BowlingScoreKeeper scores = match.progress.Scores(seat);
    MatchStep step = match.progress.Now();
    if (match.progress.IsOver() || step.player == seat) return scores;
    step.player = seat;
    for (step.throwIndex = 1; const Throw* thrown = Find(match, step); step.throwIndex++)
        scores.SetScoreMask(step.roundIndex, step.throwIndex, thrown->pinStatus);
    return scores;
}

// What the player may throw now. Nothing while the other one's throws are to come first.
std::optional<MatchStep> NextOf(const HttpMatch& match, int seat) {
    MatchStep step = match.progress.Now();
    if (match.progress.IsOver()) return {};
    if (step.player == seat) return step;
    if (seat == 0 || ScoresOf(match, seat).IsRoundFinish(step.roundIndex)) return {};
    step.player = seat;
    for (step.throwIndex = 1; Find(match, step);) step.throwIndex++;
    return step;
}

void Count(HttpMatch& match, Throw thrown, double now) {
    const int seat = thrown.step.player;
    Side& side = SideOf(match, seat);
    side.missed = thrown.isTimeout ? side.missed + 1 : 0;
    side.enteredAt.reset();
    side.doubtedAt.reset();
    side.readyAt = now;
    match.throws.push_back(std::move(thrown));
    const int round = match.progress.Now().roundIndex, replay = match.progress.Now().replayCount;
    while (!match.progress.IsOver()) {
        const Throw* next = Find(match, match.progress.Now());
        if (!next) break;
        match.progress.Score(next->pinStatus);
    }
    const MatchStep& after = match.progress.Now();
    if (after.roundIndex != round || after.replayCount != replay)
        for (Side& each : match.sides) each.readyAt = now;
    for (int each : {0, 1}) SideOf(match, each).next = NextOf(match, each);
}

void Keep(Store& store, const HttpMatch& match) {
    KeptMatches::KeepTurn(store.database, match.plan.id, int(match.throws.size()) - 1,
                          engine::WriteJson(match.throws.back()));
}

void Miss(Store& store, HttpMatch& match, const MatchStep& step) {
    Count(match, {.step = step, .isTimeout = true}, store.world.now());
    Keep(store, match);
}

void GiveUp(HttpMatch& match, int seat, EMatchEndReason reason) {
    if (match.loser || match.progress.IsOver()) return;
    match.loser = seat;
    match.loserBecause = reason;
}

// ---- time

void StepSide(Store& store, HttpMatch& match, int seat) {
    const double now = store.world.now();
    Side& side = SideOf(match, seat);
    const auto seen = store.lobby.lastSeen.find(match.plan.players[std::size_t(seat)]);
    const double last = seen == store.lobby.lastSeen.end() ? 0 : seen->second;
    if (now > std::max(last, match.begunAt) + kLongestAway)
        return GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
    const std::optional<MatchStep> next = side.next;
    if (!next) return;
    if (!side.enteredAt) { // it shows what both have thrown
        const double most = kForLane + (next->throwIndex == 1 ? 3 * kForWatch : 0);
        if (now > side.readyAt + most) GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
        return;
    }
    const bool isLate = now > *side.enteredAt + GameConfiguration().throwMaxTime + kForThrow;
    if (!isLate && !(side.doubtedAt && now > *side.doubtedAt + kToMend)) return;
    Miss(store, match, *next);
    if (side.missed >= kMostMissed) GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
}

void Settle(Store& store, HttpMatch& match) {
    const bool isWhole = !match.loser;
    const auto total = [&](int seat) { return match.progress.Scores(seat).totalScore(); };
    const int winner = isWhole ? (total(0) > total(1) ? 0 : 1) : 1 - *match.loser;
    const bool hasBegun = match.sides[0].hasBegun || match.sides[1].hasBegun ||
                          match.loserBecause == EMatchEndReason::PlayerLeave;
    SettleMatch(store, match.plan,
                {.winner = hasBegun ? std::optional(winner) : std::nullopt,
                 .isEarned = isWhole || int(match.throws.size()) >= kFewTurns},
                match.progress);
    match.settledAt = store.world.now();
    for (PlayerId player : match.plan.players) store.lobby.playing.erase(player);
}

HttpMatch& Open(Store& store, MatchPlan plan) {
    const double now = store.world.now();
    const std::string id = plan.id;
    store.lobby.farewells[id] = {.match = plan, .since = now};
    HttpMatch match{.plan = std::move(plan), .progress = MatchProgress(0), .begunAt = now};
    match.progress = MatchProgress(match.plan.rounds);
    for (int seat : {0, 1}) {
        SideOf(match, seat).readyAt = now;
        SideOf(match, seat).next = MatchStep{.player = seat};
    }
    for (PlayerId player : match.plan.players) store.lobby.playing.insert(player);
    return store.lobby.httpMatches.insert_or_assign(id, std::move(match)).first->second;
}

// ---- opponents

// Of its latest match; null: none.
HttpMatch* LatestOf(Store& store, PlayerId player) {
    HttpMatch* latest = nullptr;
    for (auto& [id, match] : store.lobby.httpMatches)
        if (match.plan.Has(player) && !match.settledAt && (!latest || match.begunAt > latest->begunAt))
            latest = &match;
    return latest;
}

// These games name no hall of the ladder: it is the highest that the player can enter.
MatchWish WishOf(Store& store, PlayerId player, const HttpSearch& search) {
    MatchSearchRequestData data;
    data.matchType = search.type;
    data.tournamentUuid = search.tournament;
    MatchWish wish = WishOf(store, player, data);
    if (wish.type != EMatchType::Solo) return wish;
    Visit visit(store, {player});
    for (const EloScene& hall : HallsOf(visit, player))
        if (MayEnter(store, player, {.type = wish.type, .hall = hall.id}) == EErrorCode::None)
            wish.hall = std::max(wish.hall, hall.id);
    return wish;
}

void Pair(Store& store) {
    auto& searches = store.lobby.httpSearches;
    const double now = store.world.now();
    std::erase_if(searches, [&](auto& search) { return now > search.second.lastAsked + kSearchPatience; });
    for (auto one = searches.begin(); one != searches.end(); ++one) {
        const MatchWish wanted = WishOf(store, one->first, one->second);
        for (auto other = std::next(one); other != searches.end(); ++other) {
            MatchWish wish = wanted, theirs = WishOf(store, other->first, other->second);
            wish.hall = theirs.hall = std::min(wish.hall, theirs.hall); // which both have reached
            if (!wish.Suits(theirs) || !MayMeet(store, one->first, other->first) ||
                MayEnter(store, one->first, wish) != EErrorCode::None ||
                MayEnter(store, other->first, theirs) != EErrorCode::None)
                continue;
            MatchPlan plan = EnterMatch(store, one->first, wish, other->first, theirs);
            plan.isOverHttp = true;
            KeptMatches::Keep(store.database, plan);
            Open(store, std::move(plan));
            searches.erase(other);
            searches.erase(one);
            return; // the others are looked at next time
        }
    }
}

HttpSearch SearchOf(const Visit& visit, const MatchRequest& request) {
    return {request.matchType, request.tournamentUuid, visit.store.world.now()};
}

ServerMsg<MatchResponse> FindOpponent(Visit& visit, const MatchRequest& request) {
    Store& store = visit.store;
    if (HttpMatch* match = LatestOf(store, visit.me)) {
        const int seat = match->plan.SeatOf(visit.me);
        const bool hasThrown = SideOf(*match, seat).next != MatchStep{.player = seat};
        if (!hasThrown && match->plan.type == request.matchType && !match->loser)
            return {.data = MatchOf(visit, match->plan, visit.me)};
        GiveUp(*match, seat, EMatchEndReason::PlayerLeave); // the game has begun anew
        return {EErrorCode::MatchSearching};
    }
    const HttpSearch search = SearchOf(visit, request);
    if (const EErrorCode missing = MayEnter(store, visit.me, WishOf(store, visit.me, search));
        missing != EErrorCode::None) {
        store.lobby.httpSearches.erase(visit.me);
        return {missing};
    }
    store.lobby.httpSearches[visit.me] = search;
    store.lobby.playing.insert(visit.me);
    return {EErrorCode::MatchSearching};
}

ServerMsg<MatchSearchCancelResponse> CancelSearch(Visit& visit, const MatchRequest&) {
    visit.store.lobby.httpSearches.erase(visit.me);
    const HttpMatch* match = LatestOf(visit.store, visit.me);
    if (!match || match->loser) return {.data = MatchSearchCancelResponse{.cancelSuccess = true}};
    return {.data = MatchSearchCancelResponse{.matchInfo = MatchOf(visit, match->plan, visit.me)}};
}

// ---- turns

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

ServerMsg<RoundEnterResponse> Enter(Visit& visit, const RoundEnterRequest& request) {
    const auto place = PlaceOf(visit, request.matchUuid);
    if (!place || place->match.progress.IsOver()) return {EErrorCode::MatchOver};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    auto& [match, seat, mine] = *place;
    const MatchStep step{request.realRoundIndex - request.roundIndex, request.roundIndex, request.throwIndex,
                         seat};
    const double now = visit.store.world.now();
    if (!Find(match, step)) { // else it is too late, as the game hears when it has thrown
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
    if (const Throw* known = Find(match, step)) return {.data = RoundThrowResponse{known->isTimeout}};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    const double now = visit.store.world.now();
    if (!MayThrow(match, step, now)) return {EErrorCode::WaitingResult};
    if (!mine.enteredAt) mine.enteredAt = now; // the server has begun anew since
    Throw thrown{.step = step, .isTimeout = request.isTimeout};
    if (request.isTimeout && visit.caller.record.size() <= kLongestRecord)
        thrown.record = visit.caller.record; // how the player has aimed
    if (!request.isTimeout) {
        const int standing = StandingPins(ScoresOf(match, seat), step.roundIndex, step.throwIndex);
        if (const char* fault = FindFault(visit, match, request, standing)) {
            if (!mine.doubtedAt)
                engine::LogWarning(
                    engine::Concat("Player ", visit.me, " tells a throw that can't be: ", fault));
            if (!mine.doubtedAt) mine.doubtedAt = now;
            return {EErrorCode::WaitingResult};
        }
        thrown.pinStatus = request.pinStatus;
        thrown.finishTime = request.finishTime;
        thrown.record = visit.caller.record;
    }
    Count(match, std::move(thrown), now);
    Keep(visit.store, match);
    return {.data = RoundThrowResponse{request.isTimeout}};
}

ServerMsg<ThrowDataResponse> TellThrow(Visit& visit, const ThrowDataRequest& request) {
    const auto place = PlaceOf(visit, request.matchUuid);
    if (!place) return {EErrorCode::MatchOver};
    if (const EErrorCode end = EndOf(*place); end != EErrorCode::None) return {end};
    const Throw* thrown =
        Find(place->match, {request.replayCount, request.roundIndex, request.throwIndex, 1 - place->seat});
    if (!thrown) return {EErrorCode::ThrowDataNotReceived};
    ThrowDataResponse reply{thrown->isTimeout, thrown->pinStatus, thrown->finishTime, {}};
    for (const char c : engine::FromBase64(thrown->record).value_or(""))
        reply.throwData.push_back(std::uint8_t(c));
    return {.data = std::move(reply)};
}

// Games ask for it once they have shown the end, or when their player leaves before it.
ServerMsg<MatchResultResponse> TellResult(Visit& visit, const MatchResultRequest& request) {
    const auto place = PlaceOf(visit, request.uuid);
    if (place && !place->match.settledAt) {
        GiveUp(place->match, place->seat, EMatchEndReason::PlayerLeave);
        return {EErrorCode::MatchResultNotFinish};
    }
    const auto result = ResultOf(visit, request.uuid);
    if (!result) return {EErrorCode::MatchOver};
    return {.data = MatchResultResponse{
                .win = result->win,
                .soloRewardInfo = result->soloRewardInfo,
                .tourRewardList = result->tourRewardList.value_or(std::vector<RewardItem>{}),
                .opponentEloScore = result->opponentEloScore,
                .leftFreeAwardCount = result->soloFreeAwardCount,
                .bigWinTotalReward = result->bigWinTotalReward,
                .eloSceneList = result->eloSceneList.value_or(std::vector<EloScene>{})}};
}

}

// ---- all of them

void RestoreHttpMatches(Store& store) {
    for (const KeptMatches::Match& kept : KeptMatches::All(store.database)) {
        if (!kept.plan.isOverHttp) continue;
        const bool isWell = engine::RunGuarded("kept match", [&] {
            HttpMatch& match = Open(store, kept.plan);
            for (const std::string& record : kept.turns) {
                Throw thrown;
                if (const engine::JsonResult result = engine::ReadJson(record, thrown); !result)
                    throw engine::Fault("A throw can't be read" + result.error);
                SideOf(match, thrown.step.player).hasBegun = true;
                Count(match, std::move(thrown), match.begunAt);
            }
        });
        if (isWell) continue;
        store.lobby.httpMatches.erase(kept.plan.id);
        CallOff(store, kept.plan);
    }
}

void StepHttpMatches(Store& store) {
    engine::RunGuarded("opponents over HTTP", [&] { Pair(store); });
    for (auto& [id, match] : store.lobby.httpMatches)
        engine::RunGuarded("match over HTTP", [&store, &id = id, &match = match] {
            if (match.settledAt) return;
            store.lobby.farewells[id].since = store.world.now(); // for what they say to each other
            for (int seat : {0, 1}) StepSide(store, match, seat);
            if (match.loser || match.progress.IsOver()) Settle(store, match);
        });
    std::erase_if(store.lobby.httpMatches, [now = store.world.now()](auto& match) {
        return match.second.settledAt && now > *match.second.settledAt + kMemory;
    });
}

void LeaveHttpMatch(Store& store, const std::string& id, PlayerId player) {
    const auto match = store.lobby.httpMatches.find(id);
    if (match != store.lobby.httpMatches.end() && match->second.plan.Has(player) && !match->second.settledAt)
        GiveUp(match->second, match->second.plan.SeatOf(player), EMatchEndReason::PlayerLeave);
}

bool IsInHttpMatch(const Store& store, PlayerId player) {
    return store.lobby.httpSearches.contains(player) ||
           std::ranges::any_of(store.lobby.httpMatches, [player](auto& match) {
               return !match.second.settledAt && match.second.plan.Has(player);
           });
}

Routes HttpMatchRoutes() {
    static constexpr Route routes[] = {
        {"MatchPlayer", Kind::Asks, Follow<FindOpponent>},
        {"CancelMatch", Kind::Asks, Follow<CancelSearch>},
        {"BattleThrowBegin", Kind::Asks, Follow<Enter>},
        {"BattleGetWaitTime", Kind::Asks, Follow<TellDelay>},
        {"BattleRoundThrow", Kind::Asks, Follow<TakeThrow>},
        {"BattleGetOpponentThrowData", Kind::Asks, Follow<TellThrow>},
        {"BattleSettleScore", Kind::Asks, Follow<TellResult>},
    };
    return routes;
}

}
