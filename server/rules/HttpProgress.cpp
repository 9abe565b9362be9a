#include "server/rules/HttpProgress.h"

#include "engine/base/Json.h"
#include "server/rules/FairPlay.h"
#include "server/store/KeptMatches.h"

namespace game::server {

namespace {
constexpr int kMostMissed = 4; // turns, one after another
}

using Throw = HttpMatch::Throw;
using Side = HttpMatch::Side;

Side& SideOf(HttpMatch& match, int seat) { return match.sides[std::size_t(seat)]; }

const Throw* FindThrow(const HttpMatch& match, const MatchStep& step) {
    const auto found = std::ranges::find(match.throws, step, &Throw::step);
    return found == match.throws.end() ? nullptr : &*found;
}

BowlingScoreKeeper ScoresOf(const HttpMatch& match, int seat) {
    BowlingScoreKeeper scores = match.progress.Scores(seat);
    MatchStep step = match.progress.Now();
    if (match.progress.IsOver() || step.player == seat) return scores;
    step.player = seat;
    for (step.throwIndex = 1; const Throw* thrown = FindThrow(match, step); step.throwIndex++)
        scores.SetScoreMask(step.roundIndex, step.throwIndex, thrown->pinStatus);
    return scores;
}

namespace {

// What the player may throw now. Nothing while the other one's throws are to come first.
std::optional<MatchStep> NextOf(const HttpMatch& match, int seat) {
    MatchStep step = match.progress.Now();
    if (match.progress.IsOver()) return {};
    if (step.player == seat) return step;
    if (seat == 0 || ScoresOf(match, seat).IsRoundFinish(step.roundIndex)) return {};
    step.player = seat;
    for (step.throwIndex = 1; FindThrow(match, step);) step.throwIndex++;
    return step;
}

}

void CountThrow(HttpMatch& match, Throw thrown, double now) {
    const int seat = thrown.step.player;
    Side& side = SideOf(match, seat);
    side.missed = thrown.isTimeout ? side.missed + 1 : 0;
    side.enteredAt.reset();
    side.doubtedAt.reset();
    side.readyAt = now;
    match.throws.push_back(std::move(thrown));
    const int round = match.progress.Now().roundIndex, replay = match.progress.Now().replayCount;
    while (!match.progress.IsOver()) {
        const Throw* next = FindThrow(match, match.progress.Now());
        if (!next) break;
        match.progress.Score(next->pinStatus);
    }
    const MatchStep& after = match.progress.Now();
    if (after.roundIndex != round || after.replayCount != replay)
        for (Side& each : match.sides) each.readyAt = now;
    for (int each : {0, 1}) SideOf(match, each).next = NextOf(match, each);
    if (side.missed >= kMostMissed || match.progress.Now().replayCount >= kMostTies)
        GiveUp(match, seat, EMatchEndReason::PlayerDisconnected);
}

void KeepThrow(Store& store, HttpMatch& match) {
    const auto keep = [&](const Throw& thrown) {
        KeptMatches::KeepTurn(store.database, match.plan.id, int(&thrown - match.throws.data()),
                              engine::WriteJson(thrown));
    };
    const auto round = [](const Throw& thrown) { return thrown.step.roundIndex + thrown.step.replayCount; };
    const Throw& latest = match.throws.back();
    // Earlier ones may be missing: a disk was full for a while.
    for (std::size_t i = KeptMatches::CountTurns(store.database, match.plan.id); i < match.throws.size(); i++)
        keep(match.throws[i]);
    for (Throw& old : match.throws) {
        if (old.record.empty() || old.step.player == latest.step.player || round(old) >= round(latest))
            continue;
        std::string().swap(old.record); // whoever throws has watched it
        keep(old);
    }
}

void GiveUp(HttpMatch& match, int seat, EMatchEndReason reason) {
    if (match.loser || match.progress.IsOver()) return;
    match.loser = seat;
    match.loserBecause = reason;
}

}
