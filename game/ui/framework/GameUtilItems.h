// More of GameUtil: what the player can pay, and items in other forms.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"

namespace game::GameUtil {

bool CheckCurrency(CostType costType, std::int64_t cost); // the store says whether real money is there

RewardItem ItemToRewardItem(const Item& item); // as the player gets it; a card is one of its class

// ---- to try things out
EquipItem GetDummyEquipItem(int id); // any one below 0
EquipItem GetDummyEquipItem(const EquipmentData& config);
RewardItem GetDummyRewardItem(EItemType type, int numOrId,
                              std::string uuid = {}); // a number of coins or cash

int GetCurTimeZone(); // seconds that local time is ahead

}
