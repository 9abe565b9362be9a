// How far a match over HTTP is: what has been thrown, and what may be thrown next. Both players throw a round
// at once, so one may be ahead: `HttpMatch::progress` only knows rounds that both have thrown.
#pragma once
#include "server/store/Store.h"

namespace game::server {

HttpMatch::Side& SideOf(HttpMatch& match, int seat);
const HttpMatch::Throw* FindThrow(const HttpMatch& match, const MatchStep& step); // null: not thrown yet
BowlingScoreKeeper ScoresOf(const HttpMatch& match, int seat); // all that the player has thrown

void CountThrow(HttpMatch& match, HttpMatch::Throw thrown, double now);
void KeepThrow(Store& store, HttpMatch& match); // stores what is new, for the match to go on after a restart
void GiveUp(HttpMatch& match, int seat, EMatchEndReason reason); // does nothing once the match has ended

}
