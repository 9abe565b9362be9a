// How far a match over HTTP is: what has been thrown, and what may be thrown next. Both players throw a round
// at once, so one may be ahead: `HttpMatch::progress` only knows rounds that both have thrown.
#pragma once
#include "common/lane/ThrowTuning.h"
#include "server/store/Store.h"

namespace game::server {

const double kSecondsOfHttpTurn = GameConfiguration().throwMaxTime; // servers go by this default

// Counts on through the tie-breaks, which `roundIndex` doesn't.
inline int RealRound(const MatchStep& step) { return step.roundIndex + step.replayCount; }

auto& SideOf(auto& match, int seat) { return match.sides[std::size_t(seat)]; }    // of an HttpMatch
const HttpMatch::Throw* FindThrow(const HttpMatch& match, const MatchStep& step); // null: not thrown yet
BowlingScoreKeeper ScoresOf(const HttpMatch& match, int seat); // all that the player has thrown

void CountThrow(HttpMatch& match, HttpMatch::Throw thrown, double now); // one that is stored already
// Counts a new throw and stores it, for the match to go on after a restart.
void TakeThrow(Store& store, HttpMatch& match, HttpMatch::Throw thrown, double now);
void GiveUp(HttpMatch& match, int seat, EMatchEndReason reason); // does nothing once the match has ended

}
