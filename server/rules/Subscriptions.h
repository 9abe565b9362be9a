// Players who pay by the week or month, and what they have for it.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "server/store/Visit.h"

namespace game::server {

Subscription SubscriptionOf(Visit& visit); // as it is now: what was lent has gone back when its time is over
bool IsSubscriber(Visit& visit, PlayerId player);
bool IsForSubscribers(int avatarId);
int PrizeOf(Visit& visit, int coins); // of a match that the player has won: more for subscribers

// What they have more of than others: PerkOf(visit, &SubscriptionData::superWheelAdd) spins. 0 for all
// others.
int PerkOf(Visit& visit, int SubscriptionData::*perk);

// For another week or month, from the end of what is paid already. The store lists it by its token for as
// long as it is renewed.
void Subscribe(Visit& visit, ESubsriptionType tier, const std::string& token);
// Whether a purchase of the store hasn't been delivered or restored to anybody. It has from now on.
bool IsFirstOf(Visit& visit, const std::string& token);
ESubsriptionType TierOf(const Visit& visit, int identifierId); // of a store product; None for all others

}
