// What matches begin with and what they bring.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/store/Visit.h"

namespace game::server {

MatchPlan PlanMatch(Visit& visit, EMatchType type, PlayerId one, PlayerId other);
MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player); // as this player sees it

// Ratings and prizes for both, once for each match; how its players hear of them.
std::array<MatchResultResponseData, 2> SettleMatch(Store& store, const MatchPlan& plan, int winner,
                                                   const MatchProgress& progress);
// Of the player's latest match, if that is the one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);

}
