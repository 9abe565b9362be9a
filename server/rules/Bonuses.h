// What the bonus page knows of its parts.
#pragma once
#include "common/records/RewardRecords.h"
#include "server/store/Visit.h"

namespace game::server {

BonusInfo BonusOf(Visit& visit);
SevenDayInfo SevenDaysOf(Visit& visit);
void DescribeTasks(Visit& visit, BonusInfo& bonus);
void CountForChest(Visit& visit); // a video that was watched, whatever for

}
