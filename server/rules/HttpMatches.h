// Matches over HTTP, for games that have no connection to the match server. Both players throw a round at
// once, each on a lane of their own, and then watch what the other one has thrown.
#pragma once
#include "server/store/Store.h"

namespace game::server {

void RestoreHttpMatches(Store& store); // resumes those that a restart has interrupted
void StepHttpMatches(Store& store);    // call it several times a second
void PairHttpSearches(Store& store);   // finds opponents for all who search

HttpMatch& OpenHttpMatch(Store& store, MatchPlan plan);
HttpMatch* HttpMatchOf(Store& store, PlayerId player); // the player's current match; null: none
void LeaveHttpMatch(Store& store, const std::string& match, PlayerId player); // nothing when it has ended
bool IsInHttpMatch(const Store& store, PlayerId player);                      // or searches for an opponent
std::set<PlayerId> InHttpMatches(const Store& store);                         // all of them
void StopHttpPlay(Store& store, PlayerId player); // ends search and match, to play on the match server

}
