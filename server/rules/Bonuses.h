// The bonus page shows three kinds of gifts: those for coming day after day (SevenDays.cpp), chests for
// tasks (TaskChests.cpp), and free gifts that can be taken again and again (Bonuses.cpp).
#pragma once
#include "common/records/RewardRecords.h"
#include "server/store/Visit.h"

namespace game::server {

BonusInfo BonusOf(Visit& visit); // the whole page
SevenDayInfo SevenDaysOf(Visit& visit);
void DescribeTasks(Visit& visit, BonusInfo& bonus); // sets what the page tells of tasks
void CountVideoForChest(Visit& visit);              // a watched one, of any kind

}
