#include "server/rules/HttpMatches.h"

#include "common/lane/ThrowTuning.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Challenges.h"
#include "server/rules/HttpProgress.h"
#include "server/rules/Matches.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

// Seconds.
constexpr double kForThrow = 25; // from the end of a turn's time until its record must have come
constexpr double kForWatch = 30; // that a game shows one throw of the other player, at most
constexpr double kForLane = 60;  // to load one, or to show what one has thrown
constexpr double kLongestAway = 45, kLately = 15;
constexpr double kToMend = 5;   // a record may have been damaged on its way
constexpr double kMemory = 300; // for games that still show the end

void Miss(Store& store, HttpMatch& match, const MatchStep& step) {
    CountThrow(match, {.step = step, .isTimeout = true}, store.world.now());
    KeepThrow(store, match);
}

double SilenceOf(const Store& store, const HttpMatch& match, int seat) {
    const double last = store.lobby.LastSeen(match.plan.players[std::size_t(seat)]);
    return store.world.now() - std::max(last, match.begunAt);
}

// Nobody loses to who was just as absent, nor to the server's own absence.
bool IsVoid(const Store& store, const HttpMatch& match) {
    const auto isGone = [&](int seat) { return SilenceOf(store, match, seat) > kLongestAway; };
    const auto isUnheard = [&](PlayerId player) { return store.lobby.LastSeen(player) == 0; };
    return match.progress.Now().replayCount >= kMostTies || (isGone(0) && isGone(1)) ||
           (match.loser && !store.IsOwn() && std::ranges::any_of(match.plan.players, isUnheard));
}

void StepSide(Store& store, HttpMatch& match, int seat) {
    const double now = store.world.now();
    Side& side = SideOf(match, seat);
    const double silent = SilenceOf(store, match, seat), other = SilenceOf(store, match, 1 - seat);
    if (silent > kLongestAway && (other < kLately || other > kLongestAway))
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
}

void Settle(Store& store, HttpMatch& match) {
    const bool isWhole = !match.loser;
    const auto total = [&](int seat) { return match.progress.Scores(seat).totalScore(); };
    const int winner = isWhole ? (total(0) > total(1) ? 0 : 1) : 1 - *match.loser;
    const auto turns = std::ranges::count(match.throws, false, &Throw::isSkipped);
    SettleMatch(store, match.plan,
                OutcomeOf({.winner = winner,
                           .loserBecause = match.loserBecause,
                           .turns = int(turns),
                           .heardOf = {match.sides[0].hasBegun, match.sides[1].hasBegun},
                           .isVoid = IsVoid(store, match)}),
                match.progress);
    match.settledAt = store.world.now();
    if (match.loser && SideOf(match, 1 - *match.loser).hasBegun && turns < kFewTurns)
        NoteAbsence(store, match.plan.players[std::size_t(*match.loser)]);
    if (match.loser) // and nobody is told any more of it
        for (Throw& thrown : match.throws) std::string().swap(thrown.record);
    for (PlayerId player : match.plan.players) store.lobby.playing.erase(player);
}

}

HttpMatch& OpenHttpMatch(Store& store, MatchPlan plan) {
    const double now = store.world.now();
    const std::string id = plan.id;
    BeginFarewell(store, plan);
    HttpMatch match{.plan = std::move(plan), .progress = MatchProgress(0), .begunAt = now};
    match.progress = MatchProgress(match.plan.rounds);
    for (int seat : {0, 1}) {
        SideOf(match, seat).readyAt = now;
        SideOf(match, seat).next = MatchStep{.player = seat};
    }
    for (PlayerId player : match.plan.players) store.lobby.playing.insert(player);
    return store.lobby.httpMatches.insert_or_assign(id, std::move(match)).first->second;
}

HttpMatch* HttpMatchOf(Store& store, PlayerId player) {
    HttpMatch* latest = nullptr;
    for (auto& [id, match] : store.lobby.httpMatches)
        if (match.plan.Has(player) && !match.settledAt && (!latest || match.begunAt > latest->begunAt))
            latest = &match;
    return latest;
}

void RestoreHttpMatches(Store& store) {
    for (const MatchPlan& plan : KeptMatches::All(store.database)) {
        if (!plan.isOverHttp) continue;
        const bool isWell =
            store.world.closedNotice.empty() && engine::RunGuarded("kept match", [&] {
                HttpMatch& match = OpenHttpMatch(store, plan);
                for (const std::string& record : KeptMatches::TurnsOf(store.database, plan.id)) {
                    Throw thrown;
                    const engine::JsonResult result = engine::ReadJson(record, thrown);
                    if (!result || SideOf(match, thrown.step.player & 1).next != thrown.step)
                        throw engine::Fault("A throw can't be read: " + result.error);
                    SideOf(match, thrown.step.player).hasBegun = true;
                    CountThrow(match, std::move(thrown), match.begunAt);
                }
            });
        if (isWell) continue;
        store.lobby.httpMatches.erase(plan.id);
        engine::RunGuarded("kept match", [&] { CallOff(store, plan); });
    }
}

void StepHttpMatches(Store& store) {
    engine::RunGuarded("opponents over HTTP", [&] { PairHttpSearches(store); });
    const auto forEach = [&](auto step) {
        for (auto& [id, match] : store.lobby.httpMatches)
            if (!match.settledAt) engine::RunGuarded("match over HTTP", [&, &match = match] { step(match); });
    };
    {
        const Unhurried many(store.database);
        forEach([&](HttpMatch& match) {
            store.lobby.farewells[match.plan.id].since = store.world.now(); // for what they say to each other
            for (int seat : {0, 1}) StepSide(store, match, seat);
        });
    }
    int settled = 0; // the others next time
    forEach([&](HttpMatch& match) {
        if ((!match.loser && !match.progress.IsOver()) || settled >= kSettledAtOnce) return;
        Settle(store, match);
        settled++;
    });
    std::erase_if(store.lobby.httpMatches, [now = store.world.now()](auto& match) {
        return match.second.settledAt && now > *match.second.settledAt + kMemory;
    });
    for (auto& [id, match] : store.lobby.httpMatches)
        KeptMatches::ForgetRecords(
            match.throws, [](Throw& thrown) -> std::string& { return thrown.record; },
            store.lobby.httpMatches.size());
}

void LeaveHttpMatch(Store& store, const std::string& id, PlayerId player) {
    const auto match = store.lobby.httpMatches.find(id);
    if (match != store.lobby.httpMatches.end() && match->second.plan.Has(player) && !match->second.settledAt)
        GiveUp(match->second, match->second.plan.SeatOf(player), EMatchEndReason::PlayerLeave);
}

std::set<PlayerId> InHttpMatches(const Store& store) {
    std::set<PlayerId> players;
    for (auto& [player, search] : store.lobby.httpSearches) players.insert(player);
    for (auto& [id, match] : store.lobby.httpMatches)
        if (!match.settledAt) players.insert(match.plan.players.begin(), match.plan.players.end());
    return players;
}

bool IsInHttpMatch(const Store& store, PlayerId player) { return InHttpMatches(store).contains(player); }

void StopHttpPlay(Store& store, PlayerId player) {
    store.lobby.httpSearches.erase(player);
    if (HttpMatch* match = HttpMatchOf(store, player))
        GiveUp(*match, match->plan.SeatOf(player), EMatchEndReason::PlayerLeave);
}

}
