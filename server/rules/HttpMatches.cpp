#include "server/rules/HttpMatches.h"

#include "common/Find.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "server/rules/Farewells.h"
#include "server/rules/HttpProgress.h"
#include "server/rules/HttpSearches.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

// ---- players who don't go on

constexpr double kSecondsUntilAway = 45; // without a sign of life
constexpr double kSecondsJustHeard = 15;

double SecondsOfSilence(const Store& store, const HttpMatch& match, int seat) {
    const double last = store.lobby.LastSeen(match.plan.players[std::size_t(seat)]);
    return store.world.now() - std::max(last, match.begunAt);
}

bool IsAway(const Store& store, const HttpMatch& match, int seat) {
    return SecondsOfSilence(store, match, seat) > kSecondsUntilAway;
}

// When the other player has fallen silent too, but not for as long, the server's own line may be down.
bool HasLeftSilently(const Store& store, const HttpMatch& match, int seat) {
    if (!IsAway(store, match, seat)) return false;
    const int other = 1 - seat;
    return IsAway(store, match, other) || SecondsOfSilence(store, match, other) < kSecondsJustHeard;
}

// The player hasn't begun the turn `next`: the game loads the lane, or still shows earlier throws.
bool IsTurnBegunTooLate(const Side& side, const MatchStep& next, double now) {
    constexpr double kSecondsToLoad = 60;             // or to show what the player has thrown
    constexpr double kSecondsToShowThrow = 30;        // one of the other player's
    constexpr int kThrowsToShow = 3;                  // a round has no more
    const bool isFirstOfRound = next.throwIndex == 1; // then the game shows the other player's round first
    const double most = kSecondsToLoad + (isFirstOfRound ? kThrowsToShow * kSecondsToShowThrow : 0);
    return now > side.readyAt + most;
}

// The player has begun a turn at `enteredAt`, but no good record of the throw has come.
bool IsThrowTooLate(const Side& side, double enteredAt, double now) {
    constexpr double kSecondsToSend = 25;     // after the turn's own time
    constexpr double kSecondsToSendAgain = 5; // when a refused record was only damaged on its way
    if (now > enteredAt + kSecondsOfHttpTurn + kSecondsToSend) return true;
    return side.doubtedAt && now > *side.doubtedAt + kSecondsToSendAgain;
}

void StepSide(Store& store, HttpMatch& match, int seat) {
    const double now = store.world.now();
    if (HasLeftSilently(store, match, seat)) return GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
    const Side& side = SideOf(match, seat);
    const std::optional<MatchStep> next = side.next;
    if (!next) return; // the other player has to throw first
    if (!side.enteredAt) {
        if (IsTurnBegunTooLate(side, *next, now)) GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
        return;
    }
    if (!IsThrowTooLate(side, *side.enteredAt, now)) return;
    TakeThrow(store, match, {.step = *next, .isTimeout = true}, now);
}

// ---- the end of a match

// None when nobody has come to the match, or the last round was a tie too often, whoever is its `loser`.
std::optional<int> WinnerOf(const HttpMatch& match) {
    const bool hasAnybodyCome = match.sides[0].hasBegun || match.sides[1].hasBegun;
    if (!hasAnybodyCome || match.progress.Now().replayCount >= kMostTies) return {};
    if (match.loser) return 1 - *match.loser;
    const auto total = [&](int seat) { return match.progress.Scores(seat).totalScore(); };
    return total(0) > total(1) ? 0 : 1; // they differ, or the match would go on
}

MatchCourse CourseOf(const Store& store, const HttpMatch& match) {
    MatchCourse course{.winner = WinnerOf(match),
                       .loserBecause = match.loserBecause,
                       .turns = int(std::ranges::count(match.throws, false, &Throw::isSkipped)),
                       .hasThrows = std::ranges::count(match.throws, false, &Throw::isTimeout) > 0};
    const bool isLate = store.world.now() > match.begunAt + kBearableSeconds;
    for (int seat : {0, 1}) {
        const Side &side = SideOf(match, seat), &other = SideOf(match, 1 - seat);
        course.players[std::size_t(seat)] = {
            .hasBeenHere = store.lobby.LastSeen(match.plan.players[std::size_t(seat)]) > 0,
            .hasCome = side.hasBegun,
            .isAway = IsAway(store, match, seat),
            .hasMissed = side.missed > 0,
            .hasLetWait = isLate && !side.hasBegun && other.hasBegun};
    }
    return course;
}

// Throws while the disk is full, and is called again then. The course stays what it was at the first try.
void Settle(Store& store, HttpMatch& match) {
    if (!match.course) match.course = CourseOf(store, match);
    MatchOutcome outcome = OutcomeOf(*match.course, match.plan.type, store.IsOwnServer());
    // Anew for each try: whoever is away at the end gets a letter.
    for (int seat : {0, 1}) outcome.isAway[std::size_t(seat)] = IsAway(store, match, seat);
    SettleMatch(store, match.plan, outcome, match.progress);
    match.settledAt = store.world.now();
    if (match.loser) // then nobody watches the last throws
        for (Throw& thrown : match.throws) std::string().swap(thrown.record);
}

// ---- after a restart

// Opens the match and counts its stored throws again. Throws a Fault when one of them can't be read.
void Resume(Store& store, const MatchPlan& plan) {
    HttpMatch& match = OpenHttpMatch(store, plan);
    for (const std::string& record : KeptMatches::TurnsOf(store.database, plan.id)) {
        Throw thrown;
        const engine::JsonResult result = engine::ReadJson(record, thrown);
        const int seat = thrown.step.player & 1; // whatever a damaged record says
        if (!result || SideOf(match, seat).next != thrown.step)
            throw engine::Fault("A throw can't be read: " + result.error);
        SideOf(match, seat).hasBegun = true;
        CountThrow(match, std::move(thrown), match.begunAt);
    }
}

}

void RestoreHttpMatches(Store& store) {
    const bool isClosed = !store.world.closedNotice.empty();
    for (const MatchPlan& plan : KeptMatches::All(store.database)) {
        if (!plan.isOverHttp) continue;
        if (!isClosed && engine::RunGuarded("kept match", [&] { Resume(store, plan); })) continue;
        store.lobby.httpMatches.erase(plan.id);
        engine::RunGuarded("kept match", [&] { CallOff(store, plan); });
    }
}

// ---- several times a second

namespace {

// A match that fails doesn't keep the others from going on.
template <class F> void ForEachRunning(Store& store, F&& call) {
    for (auto& [id, match] : store.lobby.httpMatches)
        if (!match.settledAt) engine::RunGuarded("match over HTTP", [&, &match = match] { call(match); });
}

void StepPlayers(Store& store) {
    const NoDiskWait many(store.database);
    ForEachRunning(store, [&](HttpMatch& match) {
        // Renewed while the match runs, or the server would forget it before the players can use it.
        store.lobby.farewells[match.plan.id].since = store.world.now();
        for (int seat : {0, 1}) StepSide(store, match, seat);
    });
}

void SettleEnded(Store& store) {
    int settled = 0;
    ForEachRunning(store, [&](HttpMatch& match) {
        const bool hasEnded = match.loser || match.progress.IsOver();
        if (!hasEnded || settled >= kSettledAtOnce) return; // the others follow next time
        Settle(store, match);
        settled++;
    });
}

// Games may still show the end for a while.
bool IsLongOver(const HttpMatch& match, double now) {
    constexpr double kSecondsKept = 300;
    return match.settledAt && now > *match.settledAt + kSecondsKept;
}

void FreeMemory(Store& store) {
    const double now = store.world.now();
    auto& matches = store.lobby.httpMatches;
    std::erase_if(matches, [&](const auto& match) { return IsLongOver(match.second, now); });
    const auto recordOf = [](Throw& thrown) -> std::string& { return thrown.record; };
    for (auto& [id, match] : matches) KeptMatches::ForgetRecords(match.throws, recordOf, matches.size());
}

}

void StepHttpMatches(Store& store) {
    engine::RunGuarded("opponents over HTTP", [&] { PairHttpSearches(store); });
    StepPlayers(store);
    SettleEnded(store);
    FreeMemory(store);
}

HttpMatch& OpenHttpMatch(Store& store, MatchPlan plan) {
    const double now = store.world.now();
    const std::string id = plan.id;
    const int rounds = plan.rounds;
    BeginFarewell(store, plan);
    HttpMatch match{.plan = std::move(plan), .progress = MatchProgress(rounds), .begunAt = now};
    for (int seat : {0, 1}) {
        SideOf(match, seat).readyAt = now;
        SideOf(match, seat).next = MatchStep{.player = seat};
    }
    for (PlayerId player : match.plan.players) store.lobby.playing.insert(player); // see FreePlayers
    return store.lobby.httpMatches.insert_or_assign(id, std::move(match)).first->second;
}

// The latest: an earlier one may not be settled yet.
HttpMatch* HttpMatchOf(Store& store, PlayerId player) {
    HttpMatch* latest = nullptr;
    for (auto& [id, match] : store.lobby.httpMatches) {
        if (!match.plan.Has(player) || match.settledAt) continue;
        if (!latest || match.begunAt > latest->begunAt) latest = &match;
    }
    return latest;
}

void LeaveHttpMatch(Store& store, const std::string& id, PlayerId player) {
    HttpMatch* match = FindIn(store.lobby.httpMatches, id);
    if (!match || !match->plan.Has(player) || match->settledAt) return;
    const int seat = match->plan.SeatOf(player);
    SideOf(*match, seat).hasBegun = true; // who leaves has been there
    GiveUp(*match, seat, EMatchEndReason::PlayerLeave);
}

// ---- who plays over HTTP

std::set<PlayerId> PlayersOverHttp(const Store& store) {
    std::set<PlayerId> players;
    for (auto& [player, search] : store.lobby.httpSearches) players.insert(player);
    for (auto& [id, match] : store.lobby.httpMatches)
        if (!match.settledAt) players.insert(match.plan.players.begin(), match.plan.players.end());
    return players;
}

bool PlaysOverHttp(const Store& store, PlayerId player) { return PlayersOverHttp(store).contains(player); }

void StopHttpPlay(Store& store, PlayerId player) {
    store.lobby.httpSearches.erase(player);
    if (HttpMatch* match = HttpMatchOf(store, player))
        GiveUp(*match, match->plan.SeatOf(player), EMatchEndReason::PlayerLeave);
}

}
