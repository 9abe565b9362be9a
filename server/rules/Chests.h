// Draws the contents of chests, and gives them to the player.
#pragma once
#include "common/records/CommonRecords.h"
#include "server/store/Visit.h"

namespace game::server {

// Opens `count` chests of a BoxData row together. Money comes first, and equal items are merged. Nothing when
// there is no such row.
std::vector<RewardItem> OpenChest(Visit& visit, int id, int count = 1);

}
