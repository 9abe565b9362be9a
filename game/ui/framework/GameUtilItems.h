// Items and money: what the player can pay, rewards that items become, and items to try things out.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"

namespace game::GameUtil {

// Whether the player has that much. True for real money, which only the store knows of.
bool CheckCurrency(CostType costType, std::int64_t cost);
bool CanPayOrTell(CostType costType, std::int64_t cost); // if not, a popup says what the player lacks

RewardItem ItemToRewardItem(const Item& item); // a card becomes a ball with the card's id
int GetCurTimeZone();                          // seconds that local time is ahead of UTC

// ---- to try things out
EquipItem GetDummyEquipItem(int id);                      // below 0: any
EquipItem GetDummyEquipItem(const EquipmentData& config); // at its first level
// `numOrId` is the amount of coins or cash, or else the item's id.
RewardItem GetDummyRewardItem(EItemType type, int numOrId, std::string uuid = {});

}
