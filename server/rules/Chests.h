// Opens chests: draws what they hold, and gives it to the player.
#pragma once
#include "common/records/CommonRecords.h"
#include "server/store/Visit.h"

namespace game::server {

// Opens `count` chests of a BoxData row together. Money comes first, and equal items are merged. Nothing when
// there is no such row. With `holdsNewBall`, all that is drawn are balls that the player lacks, if there are
// any.
std::vector<RewardItem> OpenChest(Visit& visit, int id, int count = 1, bool holdsNewBall = false);

}
