// The state of the bonus page and its parts.
#pragma once
#include "common/records/RewardRecords.h"
#include "server/store/Visit.h"

namespace game::server {

BonusInfo BonusOf(Visit& visit);
SevenDayInfo SevenDaysOf(Visit& visit);
void DescribeTasks(Visit& visit, BonusInfo& bonus);
void CountForChest(Visit& visit); // counts a watched video, of any kind, towards the next chest

}
