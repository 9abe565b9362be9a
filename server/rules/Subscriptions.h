// Subscriptions by the week or month, which a store renews until they are cancelled there, and their perks.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "server/store/Visit.h"

namespace game::server {

// ---- perks

bool IsSubscriber(Visit& visit, PlayerId player);
// A perk, such as PerkOf(visit, &SubscriptionData::superWheelAdd) spins; 0 for who has no subscription.
int PerkOf(Visit& visit, int SubscriptionData::* perk);
int WithSubscribersBonus(Visit& visit, int coins); // of a won match
// Pictures and emojis for subscribers. Where nobody can subscribe, everybody has them.
bool HasSpecials(Visit& visit, PlayerId player);
bool IsForSubscribers(int avatarId);

// ---- subscribing

Subscription SubscriptionOf(Visit& visit); // ends one whose time is over, and takes back its picture
// Extends the subscription by a week or month. The store lists it under this token as long as it is renewed.
void Subscribe(Visit& visit, ESubsriptionType tier, const std::string& token);
// Notes a purchase of the store. True when it is new: it was neither delivered nor restored before.
bool TakePurchase(Visit& visit, const std::string& token);
ESubsriptionType TierOf(const Visit& visit, int identifierId); // of a store product; None: not a subscription

}
