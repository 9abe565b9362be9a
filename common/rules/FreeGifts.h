// What free gifts bring: more to subscribers.
#pragma once
#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"

#include <algorithm>

namespace game {

// In percent.
inline int SubscriptionData::* PerkFor(const FreeRewardData& gift) {
    if (gift.rewardType == EBonusRewardType::Cash) return &SubscriptionData::adCash;
    return gift.isWatchAd ? &SubscriptionData::adCoins : &SubscriptionData::freeCoins;
}
// How many times its number; only whole hundreds of the perk count.
inline int GiftMultiple(const FreeRewardData& gift, int perk) {
    return gift.rewardType == EBonusRewardType::Card ? 1 : std::max(1, perk / 100);
}

// After free cash there is more for two further videos.
constexpr int kExtraCashSteps = 2;
constexpr int ExtraCash(int step, bool isSubscriber) { return step * (isSubscriber ? 4 : 2); }

}
