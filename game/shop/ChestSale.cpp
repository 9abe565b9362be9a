#include "game/shop/ChestSale.h"

#include "common/records/AccountRecords.h"
#include "engine/scene/Layout.h"
#include "game/api/AccountRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ChestSale)

namespace {

constexpr auto kChannel = EVideoChannel::box_video;

}

void ChestSale::Show(const ShopData* newRow) {
    row = newRow;
    Owner().SetActive(row);
    if (!row) return;
    const bool isOpening = place == Place::Opening, hasVideo = row->IsFreeBox() && RewardVideo::AreThere();
    const auto* box = FindRow<BoxData>(row->itemId);
    const bool isFree = !isOpening && Player().guideChest && row->IsFreeBox(); // the tutorial opens it
    if (isFree)
        Offer(*one, EGetShopBoxMethod::GetFreeOne, 0, LocalizeKey::freeOpen());
    else
        Offer(*one, EGetShopBoxMethod::GetOne, row->cost,
              isOpening ? LocalizeKey::openBoxOne() : LocalizeKey::getOne());
    ApplyStyle(one->Owner(), isFree ? "unpriced" : "priced");
    if (ten) {
        ten->Owner().SetActive(!hasVideo && (!isOpening || (box && box->type == BoxType::RandomBox)));
        Offer(*ten, EGetShopBoxMethod::GetTen, row->tenPrice,
              isOpening ? LocalizeKey::openBoxTen() : LocalizeKey::getTen());
    }
    if (!watchBtn) return;
    watchBtn->Owner().SetActive(hasVideo);
    if (!hasVideo) return;
    RewardVideo::Offer(kChannel);
    ShowVideo();
}

void ChestSale::Offer(UICostButton& button, EGetShopBoxMethod method, int price, const std::string& label) {
    button.Sell({.type = row->costType, .num = price, .id = price}, label,
                [this, sold = row, method, price] { Buy(*sold, method, price); });
}

void ChestSale::OnUpdate() {
    if (row && watchBtn && watchBtn->Owner().IsActiveSelf()) ShowVideo();
}

void ChestSale::ShowVideo() {
    const double seconds = Shop().GetShopBoxCD(row->id);
    const int openings = Shop().GetShopBoxWatchAdCount(row->id);
    const bool isReady = openings > 0 && seconds <= 0;
    const bool canWatch = isReady && RewardVideo::IsReady();
    if (openings <= 0 && seconds < 0) Shop().AskAnew();
    free->SetActive(isReady);
    left->Owner().SetActive(isReady);
    wait->Owner().SetActive(!isReady);
    RewardVideo::Light(*watchBtn, isReady);
    if (dot) dot->ShowCount(canWatch);
    Text& text = isReady ? *left : *wait;
    const std::string shown = isReady ? Concat(openings, '/', row->limitBuyTime)
                                      : FormatCountdown(CountdownFormat::Short, std::max(0., seconds));
    if (text.Shown() != shown) text.SetText(shown);
}

// ---- buying

void ChestSale::Report(const ShopData& sold, const char* what) const {
    if (place != Place::Popup) GAHelper::DesignEvent(Concat("buy_box_", sold.itemId, '_', what));
}

void ChestSale::Buy(const ShopData& sold, EGetShopBoxMethod method, int price) {
    if (method == EGetShopBoxMethod::GetFreeOne) {
        SignalMgr::Raise<EGameEvent::GuideOpenFreeChest>();
        GuideManager::HideGuide();
        return Send(sold, method);
    }
    const bool isTen = method == EGetShopBoxMethod::GetTen;
    Report(sold, isTen ? "ten" : "one");
    if (endsTutorial) GAHelper::TutorialLog(isTen ? "fte_33" : "fte_32");
    if (CanPay(sold.costType, price)) Send(sold, method);
}

bool ChestSale::CanPay(CostType currency, int price) const {
    if (currency == CostType::CP) return false;
    if (GameUtil::CheckCurrency(currency, price)) return true;
    const bool isCash = currency == CostType::Cash;
    UIManager& ui = UIManager::Instance();
    if (place == Place::Opening)
        GameUtil::TipTrouble(isCash ? EErrorCode::CashNotEnough : EErrorCode::CoinNotEnough);
    else
        isCash ? ui.ShowLackCashPopup() : ui.ShowLackCoinPopup();
    return false;
}

void ChestSale::OnWatch() {
    if (!row) return;
    GAHelper::DesignEvent(Concat("buy_box_", row->itemId, "_free"));
    RewardVideo::Watch(kChannel, this, [this, sold = row] { Send(*sold, EGetShopBoxMethod::WatchAd); });
}

// What was bought is shown even if the player has gone elsewhere meanwhile.
void ChestSale::Send(const ShopData& sold, EGetShopBoxMethod method) {
    const bool isTutorial = method == EGetShopBoxMethod::GetFreeOne;
    SendWithRetry(
        [sale = Handle(*this)] { return bool(sale); },
        [id = sold.id, method](auto reply) { return NetworkManager::GetShopBox(id, method, reply); },
        [this, &sold, isTutorial](const std::vector<RewardItem>& rewards) {
            OnBought(sold, isTutorial, rewards);
        },
        {.answer = [sale = Handle(*this)](EErrorCode code) { return sale && sale->Answer(code); }});
}

void ChestSale::OnBought(const ShopData& sold, bool isTutorial, const std::vector<RewardItem>& rewards) {
    if (isTutorial) {
        GuideManager::FinishGuideOpenChest();
        GAHelper::TutorialLog("fte_29");
        Player().FinishTutorial(ETutorialType::Chest);
        NetworkManager::FinishTutorial(ETutorialType::Chest);
    }
    Show(row);
    bought.Raise({&sold, rewards, isTutorial});
    RaiseMoneyChanged(true);
    SignalMgr::Raise<EGameEvent::BoxRefreshCount>();
}

bool ChestSale::Answer(EErrorCode code) {
    if (code == EErrorCode::ProductNotFound || code == EErrorCode::ChestAdCD) {
        refused.Raise();
        SignalMgr::Raise<EGameEvent::RefreshShopInfo>();
    }
    return false;
}

void ChestSale::Open(const BoughtChest& chest) {
    if (chest.rewards.empty()) return GameLog::LogError("Null box reward list");
    UIManager::Instance().ShowPopupWindow(
        EWindow::OpenBox,
        ShowOption::Data(OpenBoxWindowData{
            .rewardList = chest.rewards, .shopId = chest.row->id, .isTutorialOpen = chest.isTutorial}));
}

}
