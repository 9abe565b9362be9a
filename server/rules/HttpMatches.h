// Matches over HTTP, for games that have no connection to the match server. Both players throw a round at
// once, each on a lane of their own, and then watch what the other one has thrown. HttpTurns.cpp answers
// their requests; this file begins the matches, ends them, and notices when a player doesn't go on.
#pragma once
#include "server/store/Store.h"

namespace game::server {

// ---- for the match server

// Call it at the start: resumes the matches that a restart has interrupted.
void RestoreHttpMatches(Store& store);
// Call it several times a second: finds opponents, and ends what is over or doesn't go on.
void StepHttpMatches(Store& store);

// ---- one match

HttpMatch& OpenHttpMatch(Store& store, MatchPlan plan);
HttpMatch* HttpMatchOf(Store& store, PlayerId player); // the player's current match; null: none
// The player gives up this match. Does nothing when it has ended, or is somebody else's.
void LeaveHttpMatch(Store& store, const std::string& match, PlayerId player);

// ---- who plays over HTTP: all in a match, or searching for an opponent

std::set<PlayerId> PlayersOverHttp(const Store& store);
bool PlaysOverHttp(const Store& store, PlayerId player);
void StopHttpPlay(Store& store, PlayerId player); // ends search and match, to play on the match server

}
