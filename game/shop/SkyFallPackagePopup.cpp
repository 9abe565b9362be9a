// Sells the chest that the server offers now and then, for some cash or a video. It comes down on a
// parachute.
#include "common/tables/GlobalConfigData.h"
#include "engine/tween/Tween.h"
#include "game/api/BonusRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

class SkyFallPackagePopup final : public WindowBase {
public:
    static std::any Sample() {
        constexpr int kSunsetChest = 103;
        Bonus().StoreSkyFallPackageInfo("sky", kSunsetChest);
        return {};
    }

    void OnUpdate() override { RewardVideo::UpdateButton(*adBtn); }

private:
    static constexpr auto kChannel = EVideoChannel::skyfall_package_video;
    static int Cost() { return Tables().GlobalConfig()->skyfallCashCost; }

    // What the chest costs in the shop, in cash; 0 where it isn't sold for that.
    static int PriceInShop(int chest) {
        const auto& rows = Tables().GetAllData<ShopData>();
        const auto row = std::ranges::find_if(rows, [chest](const ShopData& each) {
            return each.shopItemType == ShopItemType::Box && each.itemId == chest &&
                   each.costType == CostType::Cash;
        });
        return row == rows.end() ? 0 : row->cost;
    }

    void OnEnterBegin(const std::any&) override {
        adBtn->Owner().SetActive(RewardVideo::AreThere());
        if (RewardVideo::AreThere()) RewardVideo::Offer(kChannel);
        packageUuid = Bonus().skyFallPackageUuid;
        chestId = Bonus().skyFallPackageId;
        closeBtn->SetActive(false);
        Setup();
        Fall();
        StartTask(*this, ShowCloseButton());
    }

    void Setup() {
        const int former = std::max(PriceInShop(chestId), Cost());
        const int reduction = former > 0 ? 100 * (former - Cost()) / former : 0; // percent
        cashTxt->Sell(
            {.type = CostType::Cash, .num = Cost()}, LocalizeKey::Get("card_pay"), [this] { OnBuy(); },
            reduction);
        formerTxt->SetText(GameUtil::FormatCurrency(former)); // Sell only knows the rounded percents
        discount->SetActive(reduction > 0);
        discountTxt->SetText(GameUtil::GetDiscountString(reduction));
        const auto* boxData = FindRow<BoxData>(chestId);
        if (!boxData) return;
        packageNameTxt->SetKey(boxData->name);
        contents->SetText(SummaryOf(*boxData));
        chest->SetSprite(GameResManager::GetChestIcon(boxData->box_res + "_large"));
    }

    // It comes down while it swings from one side to the other, and then goes on swaying a little.
    void Fall() {
        constexpr float kStartY = 1500, kEndY = 10;
        constexpr float kStartAngle = 14, kSwayAngle = 3; // degrees
        constexpr float kFallSeconds = 1.2f, kSwaySeconds = 1.6f;
        Tween::KillAll(*falling);
        falling->rect->SetAnchoredPosition({0, kStartY});
        falling->SetLocalRotation(Quat::Euler({0, 0, kStartAngle}));
        Tween::Anchored(*falling->rect, {0, kEndY}, kFallSeconds).SetEase(Ease::OutCubic);
        const auto swingTo = [this](float angle, float seconds) {
            return Tween::Rotate(*falling, {0, 0, angle}, seconds).SetEase(Ease::InOutSine);
        };
        swingTo(-kSwayAngle, kFallSeconds).OnComplete(Guarded(this, [swingTo] {
            swingTo(kSwayAngle, kSwaySeconds).SetCycles(Tween::kEndless, CycleMode::Yoyo);
        }));
    }

    // For the first second, the popup can't be closed.
    Task ShowCloseButton() {
        const auto isOpen = ThisOpening();
        co_await Seconds(1);
        if (isOpen()) closeBtn->SetActive(true);
    }

    // Whoever declines a chest isn't offered it again.
    void OnLeaveBegin() override { Bonus().RemoveSkyFallPackage(); }

    void OnBuy() {
        if (Player().cash < Cost()) return GameUtil::TipTrouble(EErrorCode::CashNotEnough);
        Get(GetMethod::cash);
        GAHelper::DesignEvent("lucky_offer_cash");
    }
    void OnWatchAd() {
        GAHelper::DesignEvent("lucky_offer_video");
        RewardVideo::Watch(kChannel, this, WhileShown(&SkyFallPackagePopup::OnWatched));
    }
    void OnWatched() { Get(GetMethod::watchAd); }

    void Get(GetMethod method) {
        Request([uuid = packageUuid,
                 method](auto reply) { return NetworkManager::GetSkyFallPackage(uuid, method, reply); },
                &SkyFallPackagePopup::OnGetPackageResponse, {.answer = [this](EErrorCode code) {
                    if (code == EErrorCode::ProductNotFound) Close(); // the answer to an earlier try was lost
                    return false;                                     // the player is told as always
                }});
    }
    void OnGetPackageResponse(const std::vector<RewardItem>& rewardItems) {
        Close();
        if (!rewardItems.empty())
            UIManager::Instance().ShowPopupWindow(
                EWindow::OpenBox,
                ShowOption::Data(OpenBoxWindowData{.rewardList = rewardItems, .boxId = chestId}));
        RaiseMoneyChanged(true);
    }

    Part<> falling{this, "falling"}, closeBtn{this, "close"}, discount{this, "discount"};
    Part<Image> chest{this, "chest"};
    Part<Text> packageNameTxt{this, "name"}, contents{this, "contents"}, discountTxt{this, "discount"},
        formerTxt{this, "pay/price/origin"};
    Part<UICostButton> cashTxt{this, "pay"};
    Part<Button> adBtn{this, "watch", &SkyFallPackagePopup::OnWatchAd};
    std::string packageUuid; // of the offer
    int chestId = 0;         // its row of BoxData
};
REGISTER_WINDOW(SkyFallPackage, SkyFallPackagePopup, Popup, "Popup/SkyFallPackage", "天降礼包界面")

}
