// Sparring partners who fill seats in the leagues of the ladder, so that no room of players is empty. Each
// stays in the league in which it began. Its rating moves a little each day, as if it also played elsewhere.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

void AddCompanion(Visit& visit, PlayerId partner, int rating); // for each at each start; may be known
bool IsCompanion(Visit& visit, PlayerId player);
std::vector<PlayerId> CompanionsIn(Visit& visit, int level); // of a league, from 1

// The player's rating as everybody sees it, now or at another time.
int RatingOf(Visit& visit, PlayerId player);
int RatingAt(Visit& visit, PlayerId player, std::int64_t at);
// Called by EndSeason, before the companion's rating changes in a new season: whoever looks at the last one
// then finds it as it ended.
void KeepRatingOfLastSeason(Visit& visit, PlayerId companion);

}
