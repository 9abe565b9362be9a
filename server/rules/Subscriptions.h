// Subscriptions by the week or month, and their perks.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "server/store/Visit.h"

namespace game::server {

Subscription SubscriptionOf(Visit& visit); // after ending one whose time is over
bool IsSubscriber(Visit& visit, PlayerId player);
bool IsForSubscribers(int avatarId);
bool HasSpecials(Visit& visit, PlayerId player); // pictures and emoji: everybody where nobody can subscribe
int PrizeOf(Visit& visit, int coins);            // coins for a won match, with the subscribers' bonus

// The value of a perk: PerkOf(visit, &SubscriptionData::superWheelAdd) spins. 0 for players without a
// subscription.
int PerkOf(Visit& visit, int SubscriptionData::* perk);

// Extends the subscription by a week or month, from its current end. The store lists it under this token as
// long as it is renewed.
void Subscribe(Visit& visit, ESubsriptionType tier, const std::string& token);
// True once for each purchase of the store: it was neither delivered nor restored before.
bool IsFirstOf(Visit& visit, const std::string& token);
ESubsriptionType TierOf(const Visit& visit, int identifierId); // of a store product; None: not a subscription

}
