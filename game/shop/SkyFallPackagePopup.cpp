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
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

// A chest that the server offers now and then, for some cash or a video. It comes down on a parachute.
class SkyFallPackagePopup final : public WindowBase {
public:
    static std::any Sample() {
        constexpr int kSunsetChest = 103;
        Offer().StoreSkyFallPackageInfo("sky", kSunsetChest);
        return {};
    }

    void OnUpdate() override { RewardVideo::UpdateButton(*adBtn); }

private:
    static constexpr auto kChannel = EVideoChannel::skyfall_package_video;
    static BonusWheelDataKeeper& Offer() { return *Module<BonusWheelDataKeeper>::Instance(); }
    static int Cost() { return Module<GameDataHub>::Instance()->GlobalConfig()->skyfallCashCost; }

    // In cash; 0 where it isn't sold for that.
    static int PriceInShop(int chest) {
        const auto& rows = Module<GameDataHub>::Instance()->GetAllData<ShopData>();
        const auto row = std::ranges::find_if(rows, [chest](const ShopData& each) {
            return each.shopItemType == ShopItemType::Box && each.itemId == chest &&
                   each.costType == CostType::Cash;
        });
        return row == rows.end() ? 0 : row->cost;
    }

    void OnEnterBegin(const std::any&) override {
        adBtn->Owner().SetActive(RewardVideo::AreThere());
        if (RewardVideo::AreThere()) RewardVideo::Offer(kChannel);
        packageUuid = Offer().skyFallPackageUuid;
        closeBtn->SetActive(false);
        Setup();
        Fall();
        StartTask(*this, ShowCloseButton());
    }

    void Setup() {
        boxData = FindRow<BoxData>(Offer().skyFallPackageId);
        const int former = std::max(PriceInShop(Offer().skyFallPackageId), Cost());
        const int reduction = former > 0 ? 100 * (former - Cost()) / former : 0;
        cashTxt->Sell(
            {.type = CostType::Cash, .num = Cost()}, LocalizeKey::Get("card_pay"), [this] { OnBuy(); },
            reduction);
        formerTxt->SetText(GameUtil::FormatCurrency(former)); // not rounded
        discount->SetActive(reduction > 0);
        discountTxt->SetText(GameUtil::GetDiscountString(reduction));
        if (!boxData) return;
        packageNameTxt->SetKey(boxData->name);
        contents->SetText(SummaryOf(*boxData));
        chest->SetSprite(GameResManager::GetChestIcon(boxData->box_res + "_large"));
    }

    void Fall() {
        constexpr float kHigh = 1500, kFalls = 1.2f, kSways = 1.6f, kWide = 14, kCalm = 3;
        Tween::KillAll(*falling);
        falling->rect->SetAnchoredPosition({0, kHigh});
        falling->SetLocalRotation(Quat::Euler({0, 0, kWide}));
        Tween::Anchored(*falling->rect, {0, 10}, kFalls).SetEase(Ease::OutCubic);
        const auto sway = [this](float to, float seconds) {
            return Tween::Rotate(*falling, {0, 0, to}, seconds).SetEase(Ease::InOutSine);
        };
        sway(-kCalm, kFalls).OnComplete(Guarded(this, [sway] {
            sway(kCalm, kSways).SetCycles(Tween::kEndless, CycleMode::Yoyo);
        }));
    }

    Task ShowCloseButton() {
        const auto isOpen = ThisOpening();
        co_await Seconds(1);
        if (isOpen()) closeBtn->SetActive(true);
    }

    // Whoever declines it isn't asked again about the same one.
    void OnLeaveBegin() override { Offer().RemoveSkyFallPackage(); }

    void OnBuy() {
        if (Module<UserInfoKeeper>::Instance()->cash < Cost())
            return GameUtil::TipTrouble(EErrorCode::CashNotEnough);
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
                    return false;
                }});
    }
    void OnGetPackageResponse(const std::vector<RewardItem>& rewardItems) {
        Close();
        if (!rewardItems.empty())
            UIManager::Instance().ShowPopupWindow(
                EWindow::OpenBox,
                ShowOption::Data(OpenBoxWindowData{.rewardList = rewardItems, .boxId = boxData->id}));
        RaiseMoneyChanged(true);
    }

    Part<> falling{this, "falling"}, closeBtn{this, "close"}, discount{this, "discount"};
    Part<Image> chest{this, "chest"};
    Part<Text> packageNameTxt{this, "name"}, contents{this, "contents"}, discountTxt{this, "discount"},
        formerTxt{this, "pay/price/origin"};
    Part<UICostButton> cashTxt{this, "pay"};
    Part<Button> adBtn{this, "watch", &SkyFallPackagePopup::OnWatchAd};
    std::string packageUuid;
    const BoxData* boxData = nullptr;
};
REGISTER_WINDOW(SkyFallPackage, SkyFallPackagePopup, Popup, "Popup/SkyFallPackage", "天降礼包界面")

}
