#include "server/rules/HttpProgress.h"

#include "engine/base/Json.h"
#include "server/rules/Outcomes.h"
#include "server/rules/Rows.h"
#include "server/store/KeptMatches.h"

namespace game::server {

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

const Throw* FindThrow(const HttpMatch& match, const MatchStep& step) {
    return FindBy(match.throws, step, &Throw::step);
}

// Only while the match waits for the other player: what this one has thrown of the present round already.
static std::vector<const Throw*> ThrownAhead(const HttpMatch& match, int seat) {
    std::vector<const Throw*> thrown;
    MatchStep step = match.progress.Now();
    step.player = seat;
    for (step.throwIndex = 1; const Throw* next = FindThrow(match, step); step.throwIndex++)
        thrown.push_back(next);
    return thrown;
}

BowlingScoreKeeper ScoresOf(const HttpMatch& match, int seat) {
    BowlingScoreKeeper scores = match.progress.Scores(seat);
    if (match.progress.IsOver() || match.progress.Now().player == seat) return scores;
    for (const Throw* thrown : ThrownAhead(match, seat))
        scores.SetScoreMask(thrown->step.roundIndex, thrown->step.throwIndex, thrown->pinStatus);
    return scores;
}

namespace {

// What the player may throw now. Nothing while the other one's throws are to come first.
std::optional<MatchStep> NextOf(const HttpMatch& match, int seat) {
    MatchStep step = match.progress.Now();
    if (match.progress.IsOver()) return {};
    if (step.player == seat) return step;
    if (seat == 0) return {}; // the first player begins each round, and so has thrown it
    if (ScoresOf(match, seat).IsRoundFinish(step.roundIndex)) return {};
    step.player = seat;
    step.throwIndex = 1 + int(ThrownAhead(match, seat).size());
    return step;
}

// Goes on with the match as far as throws of both players are there. True when a new round has begun.
bool GoOn(HttpMatch& match) {
    const MatchStep before = match.progress.Now();
    while (!match.progress.IsOver()) {
        const Throw* next = FindThrow(match, match.progress.Now());
        if (!next) break;
        match.progress.Score(next->pinStatus);
    }
    const MatchStep& after = match.progress.Now();
    return after.roundIndex != before.roundIndex || after.replayCount != before.replayCount;
}

}

void CountThrow(HttpMatch& match, Throw thrown, double now) {
    constexpr int kMostMissed = 4; // turns, one after another
    const int seat = thrown.step.player;
    Side& side = SideOf(match, seat);
    side.missed = thrown.isTimeout ? side.missed + 1 : 0;
    side.enteredAt.reset();
    side.doubtedAt.reset();
    side.readyAt = now;
    match.throws.push_back(std::move(thrown));
    const bool isNewRound = GoOn(match);
    if (isNewRound)
        for (Side& each : match.sides) each.readyAt = now;
    for (int each : {0, 1}) SideOf(match, each).next = NextOf(match, each);
    // Nobody wins then, see WinnerOf; but games go on until somebody has left.
    const bool isTooOftenTied = match.progress.Now().replayCount >= kMostTies;
    if (side.missed >= kMostMissed || isTooOftenTied)
        GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
}

static void KeepTurn(Store& store, const HttpMatch& match, std::size_t turn) {
    KeptMatches::KeepTurn(store.database, match.plan.id, int(turn), engine::WriteJson(match.throws.at(turn)));
}

// Whoever throws has watched what the other player threw in earlier rounds: nobody needs those records.
static void DropWatchedRecords(Store& store, HttpMatch& match) {
    const MatchStep latest = match.throws.back().step;
    for (std::size_t i = 0; i < match.throws.size(); i++) {
        Throw& old = match.throws[i];
        const bool isWatched = old.step.player != latest.player && RealRound(old.step) < RealRound(latest);
        if (!isWatched || old.record.empty()) continue;
        std::string().swap(old.record); // frees its memory, too
        KeepTurn(store, match, i);
    }
}

void TakeThrow(Store& store, HttpMatch& match, Throw thrown, double now) {
    CountThrow(match, std::move(thrown), now);
    // Earlier ones may be missing, too: a disk was full for a while.
    for (std::size_t i = KeptMatches::CountTurns(store.database, match.plan.id); i < match.throws.size(); i++)
        KeepTurn(store, match, i);
    DropWatchedRecords(store, match);
}

void GiveUp(HttpMatch& match, int seat, EMatchEndReason reason) {
    if (match.loser || match.progress.IsOver()) return;
    match.loser = seat;
    match.loserBecause = reason;
}

}
