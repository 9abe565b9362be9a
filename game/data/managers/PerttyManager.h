// Subscriptions, and the gift bags that come with a purchase or for free.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "game/core/util/Countdown.h"

namespace game {

class PerttyManager : public engine::Entity {
public:
    void Update() {}

    std::optional<game::Subscription> Subscription;
    Countdown SubscriptionTime;
    bool SubscriptionSwitch = false; // they are offered
    bool IsSubscription() const { return Subscription && Subscription->type != ESubsriptionType::None; }
    // Emoji that only subscribers can send.
    static bool IsSpecialEmoji(int id) { return id >= 14 && id <= 19; }
    bool IsCanNotUseSpecialEmoji(int id) const { return IsSpecialEmoji(id) && !IsSubscription(); }
    void RefreshSubscriptionData(const std::optional<game::Subscription>& subscription);

    std::vector<LimitGiftBagData> GiftBagDatas;
    Countdown Time;                // of the gift bags
    bool IsLimitDot = false;       // one of them is free
    int LimitBagDotNumber() const; // free ones that can still be taken
};

}
