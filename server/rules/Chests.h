// What comes out of chests: drawn here, and given at once.
#pragma once
#include "common/records/CommonRecords.h"
#include "server/store/Visit.h"

namespace game::server {

// Of `count` chests of this BoxData together: money first, and each thing once, however many there are of it.
// Nothing when there is no such chest.
std::vector<RewardItem> OpenChest(Visit& visit, int id, int count = 1);

}
