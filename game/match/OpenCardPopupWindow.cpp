#include "engine/canvas/Button.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/match/CardOpening.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

// Offers to open one reward card of the last match, for its price or for a video. Nothing opens this window
// at present: players tap the cards themselves.
class OpenCardPopupWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::MatchResult;
    static OpenCardPopupWindowData Sample() {
        return {.openCost = {.openType = ECardOpenType::Coin, .canWatchAd = true, .openCost = 500}};
    }

    void OnUpdate() override { RewardVideo::UpdateButton(*watch); }

private:
    void OnEnterBegin(const std::any& opened) override {
        auto* given = OpenedWith<OpenCardPopupWindowData>(opened);
        offer = given ? *given : OpenCardPopupWindowData(); // which has neither price nor video to tap
        MoPubAdManager::IsVideoAvailable(true);             // begins to load one, if none is there
        watch->Owner().SetActive(offer.openCost.canWatchAd && RewardVideo::AreThere());
        pay->Owner().SetActive(offer.openCost.openType != ECardOpenType::Free);
        CardOpening::Sell(*pay, offer.openCost, [this] { OnCostOpen(); });
    }

    void OnCostOpen() {
        Close();
        if (CardOpening::CanPay(offer.openCost)) CardOpening::Open({offer.cardIndex}, offer.onOpen);
        // Also when the player can't pay.
        GAHelper::DesignEvent(offer.openCost.openType == ECardOpenType::Cash ? "cash_card" : "coin_card");
    }
    void OnWatchAd() {
        Close();
        CardOpening::Watch([offer = offer] { CardOpening::Open({offer.cardIndex, true}, offer.onOpen); });
    }

    OpenCardPopupWindowData offer;
    Part<Button> watch{this, "watch", &OpenCardPopupWindow::OnWatchAd};
    Part<UICostButton> pay{this, "pay"};
};
REGISTER_WINDOW(OpenCardPopup, OpenCardPopupWindow, Popup, "Popup/OpenCardPopup", "选择开卡方式界面")

}
