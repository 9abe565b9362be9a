// What matches begin with and what they bring.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "server/store/Visit.h"

namespace game::server {

// The ladder's halls: what each player has won there, and whether it is open to them.
std::vector<EloScene> HallsOf(Visit& visit, PlayerId player);
int LadderLevel(Visit& visit, PlayerId player); // from 1
EErrorCode MayEnter(Store& store, PlayerId player, int hall);
std::vector<PlayerId> MetToday(Visit& visit, PlayerId player); // on the ladder, the latest last
// Both pay the hall's fee, and the match is kept with it.
MatchPlan EnterHall(Store& store, int hall, PlayerId one, PlayerId other);
void CallOff(Store& store, const MatchPlan& plan); // nobody can play it any more: they get their fee back

MatchPlan PlanChallenge(Visit& visit, PlayerId one, PlayerId other);
MatchResponse MatchOf(Visit& visit, const MatchPlan& plan, PlayerId player); // as this player sees it

struct MatchOutcome {
    std::optional<int> winner; // none: it never began, and all stays as it was
    bool isEarned = true;      // else the winner only gets the fee back
};
// Ratings and prizes for both, once for each match; how its players hear of them.
std::array<MatchResultResponseData, 2>
SettleMatch(Store& store, const MatchPlan& plan, const MatchOutcome& outcome, const MatchProgress& progress);
// Of the player's latest match, if that is the one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);

}
