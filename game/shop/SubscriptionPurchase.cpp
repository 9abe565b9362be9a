#include "game/shop/SubscriptionPurchase.h"

#include "engine/canvas/Button.h"
#include "engine/platform/Program.h"
#include "game/api/PurchaseRoutes.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/WebAddresses.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

void Buy(const std::function<bool()>& isOpen, ESubsriptionType tier, const std::function<void()>& bought) {
    const SubscriptionData& config = PerttyManager::SubscriptionConfigData();
    const bool isPremium = tier == ESubsriptionType::Premium;
    const auto sold = isPremium && Perks().IsBasicSubscription() ? ESubsriptionType::Upgrade : tier;
    IAPManager::Instance().PurchaseSubscription(
        isPremium ? config.premiumIdentiferId : config.basicIdentiferId, sold,
        [=](EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
            if (!CheckPayment(code) || !reply) return;
            UIManager::Instance().ShowTip(LocalizeKey::Get("token_purchase_success"), true);
            if (isOpen()) bought();
        });
}

// Whether the player has a subscription from another store, which would go on beside the new one, and be paid
// too. `crossType` tells of the other platform's store. An upgrade takes the place of the Basic one, which
// only the store can do that has sold that.
bool HasOneElsewhere(ESubsriptionType tier) {
    const auto& held = Perks().Subscription;
    if (!held) return false;
    const auto here = SysInfo::platform() == "ios" ? ESubsPlatformType::IOS : ESubsPlatformType::Android;
    const bool isUpgrade = tier == ESubsriptionType::Premium && held->type == ESubsriptionType::Basic;
    return held->crossType != ESubscriptionCrossType::None || (isUpgrade && held->platformType != here);
}

// Once the server has told what the player has: buys, asks before, or says that there is no need.
void Decide(const std::function<bool()>& isOpen, ESubsriptionType tier, const std::function<void()>& bought) {
    const bool isBasic = tier == ESubsriptionType::Basic;
    UIManager& ui = UIManager::Instance();
    if (isBasic ? Perks().IsSubscription() : Perks().IsPremiumSubscription())
        return ui.ShowTip(LocalizeKey::Get("subscription_yes"), true);
    if (!HasOneElsewhere(tier)) return Buy(isOpen, tier, bought);
    ui.Confirm(LocalizeKey::Get("subscription_switch2"), LocalizeKey::yes(), LocalizeKey::no(),
               [=] { Buy(isOpen, tier, bought); });
}

}

void Subscribe(std::function<bool()> isOpen, ESubsriptionType tier, std::function<void()> bought) {
    const auto ask = [](auto reply) {
        return NetworkManager::SubscriptionQueryRequest("", PerttyManager::GetGoogleSubscriptionReceiptList(),
                                                        false, reply);
    };
    SendWithRetry(isOpen, ask, [=] { Decide(isOpen, tier, bought); });
}

std::string SubscriptionPerks() {
    const SubscriptionData& config = PerttyManager::SubscriptionConfigData();
    return LocalizeKey::Format("subscription_benefit", config.ladderBlueCardAdd, config.superWheelAdd,
                               config.ladderWinCoins);
}

void ShowPrivacyPolicy() { engine::OpenInBrowser(WebAddresses::privacyPolicy); }
void ShowTermsOfUse() { engine::OpenInBrowser(WebAddresses::termsOfUse); }
void OfferPages(engine::Button& privacy, engine::Button& terms) {
    privacy.Owner().SetActive(!WebAddresses::privacyPolicy.empty());
    terms.Owner().SetActive(!WebAddresses::termsOfUse.empty());
}

}
