// What matches begin with and what they bring.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/store/Visit.h"

namespace game::server {

// The ladder's halls: what each player has won there, and whether it is open to them.
std::vector<EloScene> HallsOf(Visit& visit, PlayerId player);
int LadderLevel(Visit& visit); // from 1
EErrorCode MayEnter(Store& store, PlayerId player, int hall);
// Both pay the hall's fee, and the match is kept with it.
MatchPlan EnterHall(Store& store, int hall, PlayerId one, PlayerId other);
void CallOff(Store& store, const MatchPlan& plan); // nobody can play it any more: they get their fee back

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other);
MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player); // as this player sees it

// Ratings and prizes for both, once for each match; how its players hear of them. Without a winner it never
// began: all stays as it was.
std::array<MatchResultResponseData, 2> SettleMatch(Store& store, const MatchPlan& plan,
                                                   std::optional<int> winner, const MatchProgress& progress);
// Of the player's latest match, if that is the one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);

}
