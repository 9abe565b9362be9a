// Subscriptions, what only subscribers may use, and the gift bags that can be had so many times a day.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Event.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

struct PackData { // one thing in a bag
    ETokenItemType type{};
    int id = 0, num = 0;
};

class PerttyManager : public engine::Entity {
public:
    void Update(); // each frame, once signed in

    // ---- subscription
    std::optional<game::Subscription> Subscription;
    Countdown SubscriptionTime;
    bool SubscriptionSwitch = false; // false: players are told about it before they pay
    bool IsSubscription() const { return Subscription && Subscription->type != ESubsriptionType::None; }
    bool IsBasicSubscription() const { return IsSubscription() && !IsPremiumSubscription(); }
    bool IsPremiumSubscription() const {
        return Subscription && Subscription->type == ESubsriptionType::Premium;
    }
    bool IsPauseSubscription() const { return Subscription && Subscription->isPauseSubs; }
    void RefreshSubscriptionData(const std::optional<game::Subscription>& subscription);
    static const SubscriptionData& SubscriptionConfigData();
    static std::string BasicIdentiferId(); // the store's names
    static std::string PremiumIdentiferId();
    static std::vector<GoogleReceiptData> GetGoogleSubscriptionReceiptList();

    engine::Event<std::string> OnRefreshSubsState; // each second: how long it goes on
    void ResetTimer() { nextText = 0; }            // tells it at once
    std::string SetSubscriptionTime();             // that text; asks the server when the time is over

    // ---- emoji and pictures of subscribers
    static bool IsSpecialEmoji(int id) { return id >= 14 && id <= 19; }
    static bool IsSpecialClubEmoji(int id) { return id >= 8 && id <= 13; }
    static bool IsSpecialAvatar(int id) { return id >= 49 && id <= 51; }
    bool HasSpecials() const; // everybody has them where nobody can subscribe
    bool IsCanNotUseSpecialEmoji(int id) const { return IsSpecialEmoji(id) && !HasSpecials(); }
    bool IsCanNotClubUseSpecialEmoji(int id) const { return IsSpecialClubEmoji(id) && !HasSpecials(); }
    bool IsCanNotUseSpecialAvatar(int id) const { return IsSpecialAvatar(id) && !HasSpecials(); }
    static bool IsExclusiveAvatar();            // the player's own is none of these: it has the common frame
    static std::vector<int> ResetAvatarDatas(); // all pictures, those of subscribers first

    // ---- limited gift bags
    std::optional<std::vector<LimitGiftBagData>> GiftBagDatas; // what was taken; none before the server told
    Countdown Time;                                            // until they can be had again
    bool IsLimitDot = false;                                   // one of them is free
    static std::vector<const LimitedPackData*> PackDatas();    // in the order in which they are shown
    static std::vector<PackData> ConstructPackDatas(int id);
    int TakenOf(int id) const;
    int LeftOf(const LimitedPackData& pack) const; // -1: no limit
    void SetServerGiftBagData(int id);             // one more was taken
    int LimitBagDotNumber() const;                 // free ones that can still be taken

private:
    double nextText = 0, nextQuery = 0; // on the real-time clock
    bool isAsking = false;
};

inline PerttyManager& Perks() { return *Module<PerttyManager>::Instance(); }

}
