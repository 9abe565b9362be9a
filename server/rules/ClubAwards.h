// What each member has earned for clubs, and the reward for it after the season: by the rank that the best of
// these clubs had in the end.
#pragma once
#include "common/records/Envelopes.h"
#include "server/rules/Clubs.h"

namespace game::server {

// What the player has earned for the present club in this season. When that begins, it puts aside what was
// earned before.
ClubSeason& PresentEarnings(Visit& visit, PlayerId player);

void GiveMissedClubAwards(Visit& visit); // of seasons before the last one
int ClubAwardStatus(Visit& visit);       // 1: last season's reward waits; else 0
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest& request);

}
