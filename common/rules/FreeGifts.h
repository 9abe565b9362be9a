// How much the free gifts in the bonus window bring. Subscribers get more.
#pragma once
#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"

#include <algorithm>

namespace game {

// Which advantage of subscribers counts for this gift, in percent.
inline int SubscriptionData::* PerkFor(const FreeRewardData& gift) {
    if (gift.rewardType == EBonusRewardType::Cash) return &SubscriptionData::adCash;
    return gift.isWatchAd ? &SubscriptionData::adCoins : &SubscriptionData::freeCoins;
}
// How many times a player gets the gift's number. `perk`: the player's own percentage of that advantage, of
// which only whole hundreds count.
inline int GiftMultiple(const FreeRewardData& gift, int perk) {
    return gift.rewardType == EBonusRewardType::Card ? 1 : std::max(1, perk / 100);
}

// After free cash, two further videos bring some more: in step 1 and step 2.
constexpr int kExtraCashSteps = 2;
constexpr int ExtraCash(int step, bool isSubscriber) { return step * (isSubscriber ? 4 : 2); }

}
