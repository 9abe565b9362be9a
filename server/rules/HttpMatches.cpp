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

bool IsAway(const Store& store, const HttpMatch& match, int seat) {
    return SilenceOf(store, match, seat) > kLongestAway;
}

void StepSide(Store& store, HttpMatch& match, int seat) {
    const double now = store.world.now();
    Side& side = SideOf(match, seat);
    if (IsAway(store, match, seat) &&
        (IsAway(store, match, 1 - seat) || SilenceOf(store, match, 1 - seat) < kLately))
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

MatchCourse CourseOf(const Store& store, const HttpMatch& match) {
    MatchCourse course{.loserBecause = match.loserBecause,
                       .turns = int(std::ranges::count(match.throws, false, &Throw::isSkipped)),
                       .hasThrows = std::ranges::count(match.throws, false, &Throw::isTimeout) > 0};
    const auto hasCome = [&](int seat) { return match.sides[std::size_t(seat)].hasBegun; };
    const bool isLate = store.world.now() > match.begunAt + kBearable;
    for (int seat : {0, 1})
        course.players[std::size_t(seat)] = {
            .hasBeenHere = store.lobby.LastSeen(match.plan.players[std::size_t(seat)]) > 0,
            .hasCome = hasCome(seat),
            .isAway = IsAway(store, match, seat),
            .hasMissed = match.sides[std::size_t(seat)].missed > 0,
            .hasLetWait = isLate && !hasCome(seat) && hasCome(1 - seat)};
    const bool isCalledOff = match.progress.Now().replayCount >= kMostTies || (!hasCome(0) && !hasCome(1));
    if (isCalledOff) return course;
    const auto total = [&](int seat) { return match.progress.Scores(seat).totalScore(); };
    course.winner = match.loser ? 1 - *match.loser : total(0) > total(1) ? 0 : 1;
    return course;
}

void Settle(Store& store, HttpMatch& match) {
    if (!match.course) match.course = CourseOf(store, match); // once, though the disk may be full for a while
    MatchOutcome outcome = OutcomeOf(*match.course, match.plan.type, store.IsOwn());
    for (int seat : {0, 1}) outcome.isAway[std::size_t(seat)] = IsAway(store, match, seat);
    SettleMatch(store, match.plan, outcome, match.progress);
    match.settledAt = store.world.now();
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
    if (match == store.lobby.httpMatches.end() || !match->second.plan.Has(player) || match->second.settledAt)
        return;
    const int seat = match->second.plan.SeatOf(player);
    SideOf(match->second, seat).hasBegun = true;
    GiveUp(match->second, seat, EMatchEndReason::PlayerLeave);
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
