// What a match brings to its players once it has ended: ratings, coins, prizes, and counts.
#pragma once
#include "common/rules/MatchProgress.h"
#include "server/rules/Outcomes.h"
#include "server/store/Visit.h"

namespace game::server {

constexpr int kSettledAtOnce = 5; // by the servers' own steps, since everybody waits for each
// Updates ratings and gives prizes, once for each match. Returns what both players are told.
std::array<MatchEndResponseData, 2> SettleMatch(Store& store, const MatchPlan& plan,
                                                const MatchOutcome& outcome, const MatchProgress& progress);
// The result of the player's latest match; nothing when `matchId` is another one.
std::optional<MatchResultResponseData> ResultOf(Visit& visit, const std::string& matchId);
// How many matches the player has lost to sparring partners in this hall, less those that wins make up for.
int BehindPartners(Visit& visit, PlayerId player, int hall);

}
