// Matches over HTTP, for games that have no connection to the match server. Both players throw a round at
// once, each on a lane of their own, and then watch what the other one has thrown.
#pragma once
#include "server/store/Store.h"

namespace game::server {

void RestoreHttpMatches(Store& store); // that a server before this one had begun
void StepHttpMatches(Store& store);    // several times a second
void PairHttpSearches(Store& store);   // who look for an opponent

HttpMatch& OpenHttpMatch(Store& store, MatchPlan plan);
HttpMatch* HttpMatchOf(Store& store, PlayerId player); // the latest that goes on; null: none
void LeaveHttpMatch(Store& store, const std::string& match, PlayerId player); // if it is one that goes on
bool IsInHttpMatch(const Store& store, PlayerId player);                      // or looks for one
void StopHttpPlay(Store& store, PlayerId player); // for a match elsewhere: gives up both

}
