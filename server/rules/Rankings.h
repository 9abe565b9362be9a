// The ranking of players by won cups. Leagues.h has that of the ladder, and ClubPoints.h that of clubs.
#pragma once
#include "server/rules/Deeds.h"

namespace game::server {

// Counts won cups for this season's ranking: see Deeds.cpp.
void CountCup(Visit& visit, PlayerId player, Deed deed, std::int64_t count);

// This season's best, of whom `shown` are shown, and the first three of the last one. Everybody asks, so they
// are kept for some seconds: for each language, since some clubs have a name in each.
using FindBest = std::vector<PlayerRankData>(Visit& visit, int season, std::int64_t most);
const Winners& WinnersOf(Visit& visit, std::map<std::size_t, Winners>& kept, std::int64_t shown,
                         FindBest findBest);

}
