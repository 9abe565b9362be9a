// Explains what a subscription costs and brings. PettyWnd opens it for players who want to read that, and
// also before a purchase; then it has the button that buys.
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/PerttyManager.h"
#include "game/shop/SubscriptionPurchase.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/openings/PettyExplainParam.h"

using namespace engine;

namespace game {

namespace {

// Everything shown is set when the window is entered, from param and the subscription table. The
// same layout serves for reading and for buying; param.isBuy decides which.
class PettyExplainWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::PettyWnd;
    static PettyExplainParam Sample() { return {true, ESubsriptionType::Premium}; }

private:
    void OnEnterBegin(const std::any& data) override {
        auto* opened = OpenedWith<PettyExplainParam>(data);
        // Without data, the texts and param of the former opening stay in use.
        if (!opened) return;
        param = *opened;
        const SubscriptionData& config = PerttyManager::SubscriptionConfigData();
        txtState->SetText(SubscriptionPerks());
        // The basic price goes in first and the premium price second, so the translated text must
        // use its places in that order.
        txtPrice->SetText(LocalizeKey::Format("subscription_privilege_intro3",
                                              GameUtil::GetCpPrice(config.basicIdentiferId),
                                              GameUtil::GetCpPrice(config.premiumIdentiferId)));
        // Beside a buy button the other button reads as cancel; without one it just closes the
        // text.
        txtClose->SetKey(param.isBuy ? "cancel" : "subscription_intro_close");
        btnBuy->Owner().SetActive(param.isBuy);
        OfferPages(*privacy, *terms);
    }
    void OnBuyClick() {
        Subscribe(ThisOpening(), param.type, [this] { Close(); }); // only called while the window is open
    }

    void OnPrivacyClick() { ShowPrivacyPolicy(); }
    void OnAutoRenewal() { ShowTermsOfUse(); }

    using Self = PettyExplainWnd;
    Part<Text> txtState{this, "perks"}, txtPrice{this, "price"}, txtClose{this, "cancel"};
    Part<Button> btnBuy{this, "buy", &Self::OnBuyClick}, btnCancel{this, "cancel", &Self::Close},
        privacy{this, "privacy", &Self::OnPrivacyClick}, terms{this, "terms", &Self::OnAutoRenewal};
    // Kept after entering, because OnBuyClick needs the type later.
    PettyExplainParam param;
};

REGISTER_WINDOW(PettyExplainWnd, PettyExplainWnd, Popup, "Popup/PettyExplainWnd", "订阅说明界面")

}

}
