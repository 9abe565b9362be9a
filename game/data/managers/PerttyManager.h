// The window "Pertty" offers subscriptions and limited gift bags, of which players can have so many a day.
// This is what the player has of both: the subscription, a basic or a premium one, what only subscribers may
// use, and the bags taken today.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Event.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

struct PackData { // something in a gift bag
    ETokenItemType type{};
    int id = 0, num = 0;
};

class PerttyManager : public engine::Entity {
public:
    // Each frame once the player is signed in. Once a second it raises OnRefreshSubsState and, if the time is
    // over, asks whether the subscription was renewed.
    void Update();

    // ---- subscription
    std::optional<game::Subscription> Subscription;
    Countdown SubscriptionTime;      // until it ends, unless it is renewed
    bool SubscriptionSwitch = false; // false: players read what a subscription is before they pay
    bool IsSubscription() const { return Subscription && Subscription->type != ESubsriptionType::None; }
    bool IsBasicSubscription() const { return IsSubscription() && !IsPremiumSubscription(); }
    bool IsPremiumSubscription() const {
        return Subscription && Subscription->type == ESubsriptionType::Premium;
    }
    bool IsPauseSubscription() const { return Subscription && Subscription->isPauseSubs; }
    // Also lends or takes back what is for subscribers, if the server tells of it.
    void RefreshSubscriptionData(const std::optional<game::Subscription>& subscription);
    static const SubscriptionData& SubscriptionConfigData();
    static std::string BasicIdentiferId(); // the store's names of both products
    static std::string PremiumIdentiferId();
    static std::vector<GoogleReceiptData> GetGoogleSubscriptionReceiptList(); // those of this game that run

    engine::Event<std::string> OnRefreshSubsState; // with the text of SetSubscriptionTime
    void ResetTimer() { nextText = 0; }            // lets the next Update raise it
    std::string SetSubscriptionTime() const;       // how long it goes on, for the player to read

    // ---- Emoji and pictures for subscribers. The ids are rows of their tables.
    static constexpr int kSpecialAvatars[] = {49, 50, 51};
    static bool IsSpecialEmoji(int id) { return id >= 14 && id <= 19; }
    static bool IsSpecialClubEmoji(int id) { return id >= 8 && id <= 13; }
    static bool IsSpecialAvatar(int id) { return std::ranges::count(kSpecialAvatars, id) > 0; }
    bool HasSpecials() const; // whether the player may use them: where nobody can subscribe, everybody may
    bool IsCanNotUseSpecialEmoji(int id) const { return IsSpecialEmoji(id) && !HasSpecials(); }
    bool IsCanNotClubUseSpecialEmoji(int id) const { return IsSpecialClubEmoji(id) && !HasSpecials(); }
    bool IsCanNotUseSpecialAvatar(int id) const { return IsSpecialAvatar(id) && !HasSpecials(); }
    // Despite its name, true if the player's picture is NOT for subscribers: it then has the common frame.
    static bool IsExclusiveAvatar();
    static std::vector<int> ResetAvatarDatas(); // the ids of all pictures, those for subscribers first

    // ---- limited gift bags, which are rows of LimitedPackData
    std::optional<std::vector<LimitGiftBagData>> GiftBagDatas; // those taken today; empty until it is known
    Countdown Time;                                            // until all can be taken again
    bool IsLimitDot = false;                                   // one of them is free, as the server says
    static std::vector<const LimitedPackData*> PackDatas();    // all, in the order in which they are shown
    static std::vector<PackData> ConstructPackDatas(int id);   // what is in a bag
    int TakenOf(int id) const;
    // How many can still be taken; -1 if there is no limit.
    int LeftOf(const LimitedPackData& pack) const {
        return pack.limitPurchase < 0 ? -1 : std::max(pack.limitPurchase - TakenOf(pack.id), 0);
    }
    void SetServerGiftBagData(int id); // one more was taken
    int LimitBagDotNumber() const;     // how many free ones can still be taken, for a red dot

private:
    void AskWhetherRenewed();

    // On the real-time clock.
    double nextText = 0, nextQuery = 0;
    bool isAsking = false;
};

inline PerttyManager& Perks() { return *Module<PerttyManager>::Instance(); }

}
