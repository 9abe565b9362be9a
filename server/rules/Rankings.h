// The ranking of players by won cups. Leagues.h has that of the ladder, and ClubPoints.h that of clubs.
#pragma once
#include "server/rules/Deeds.h"

namespace game::server {

// Counts won cups for this season's ranking: see Deeds.cpp.
void CountCup(Visit& visit, PlayerId player, Deed deed, std::int64_t count);

}
