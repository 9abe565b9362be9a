// The season pass: levels that won matches climb. Each has a reward for everybody, and one for buyers.
#pragma once
#include "common/records/SeasonPassRecords.h"
#include "server/rules/Deeds.h"

namespace game::server {

TokenInfo SeasonPassOf(Visit& visit);
void BuySeasonPass(Visit& visit);        // this season's, or the next one's that isn't paid for
void GiveRestOfSeasonPass(Visit& visit); // uncollected rewards of earlier seasons; tells the player by mail
// Gives points for deeds: see Deeds.cpp.
void CollectPoints(Visit& visit, PlayerId player, Deed deed, std::int64_t count);

}
