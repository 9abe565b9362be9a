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

static constexpr auto kChannel = EVideoChannel::box_video;

void ChestSale::Show(const ShopData* newRow) {
    row = newRow;
    Owner().SetActive(row);
    if (!row) return;
    const bool hasVideo = row->IsFreeBox() && RewardVideo::AreThere();
    OfferOne();
    if (ten) OfferTen(hasVideo);
    if (watchBtn) OfferVideo(hasVideo);
}

void ChestSale::OfferOne() {
    const bool isOpening = place == Place::Opening;
    const bool isFree = !isOpening && Player().guideChest && row->IsFreeBox(); // the tutorial opens it
    if (isFree)
        SetUp(*one, EGetShopBoxMethod::GetFreeOne, 0, LocalizeKey::freeOpen());
    else
        SetUp(*one, EGetShopBoxMethod::GetOne, row->cost,
              isOpening ? LocalizeKey::openBoxOne() : LocalizeKey::getOne());
    ApplyStyle(one->Owner(), isFree ? "unpriced" : "priced");
}

// Where there is a video, its button takes this place.
void ChestSale::OfferTen(bool hasVideo) {
    const bool isOpening = place == Place::Opening;
    const auto* box = FindRow<BoxData>(row->itemId);
    const bool isRandom = box && box->type == BoxType::RandomBox;
    ten->Owner().SetActive(!hasVideo && (!isOpening || isRandom));
    SetUp(*ten, EGetShopBoxMethod::GetTen, row->tenPrice,
          isOpening ? LocalizeKey::openBoxTen() : LocalizeKey::getTen());
}

void ChestSale::SetUp(UICostButton& button, EGetShopBoxMethod method, int price, const std::string& label) {
    button.Sell({.type = row->costType, .num = price, .id = price}, label,
                [this, sold = row, method, price] { OnClick(*sold, method, price); });
}

void ChestSale::OfferVideo(bool hasVideo) {
    watchBtn->Owner().SetActive(hasVideo);
    if (!hasVideo) return;
    RewardVideo::Offer(kChannel);
    ShowVideoState();
}

void ChestSale::OnUpdate() {
    if (row && watchBtn && watchBtn->Owner().IsActiveSelf()) ShowVideoState();
}

// How many videos are left, or how long the next one has to wait. After that, the server has new ones.
void ChestSale::ShowVideoState() {
    const double secondsToWait = Shop().GetShopBoxCD(row->id);
    const int videosLeft = Shop().GetShopBoxWatchAdCount(row->id);
    const bool isDue = videosLeft > 0 && secondsToWait <= 0;
    if (videosLeft <= 0 && secondsToWait < 0) Shop().AskAnew(); // which waits between two questions
    free->SetActive(isDue);
    left->Owner().SetActive(isDue);
    wait->Owner().SetActive(!isDue);
    RewardVideo::UpdateButton(*watchBtn, isDue);
    if (dot) dot->ShowCount(isDue && RewardVideo::IsReady());
    Text& text = isDue ? *left : *wait;
    const std::string shown = isDue ? Concat(videosLeft, '/', row->limitBuyTime)
                                    : FormatCountdown(CountdownFormat::Short, std::max(0., secondsToWait));
    if (text.Shown() != shown) text.SetText(shown);
}

// ---- buying

void ChestSale::OnClick(const ShopData& sold, EGetShopBoxMethod method, int price) {
    if (method == EGetShopBoxMethod::GetFreeOne) {
        SignalMgr::Raise<EGameEvent::GuideOpenFreeChest>();
        GuideManager::HideGuide();
        return Buy(sold, method);
    }
    const bool isTen = method == EGetShopBoxMethod::GetTen;
    if (place != Place::Popup)
        GAHelper::DesignEvent(Concat("buy_box_", sold.itemId, isTen ? "_ten" : "_one"));
    if (endsTutorial) GAHelper::TutorialLog(isTen ? "fte_33" : "fte_32"); // steps, as statistics know them
    if (sold.costType == CostType::CP) return;                            // chests aren't sold for real money
    if (GameUtil::CheckCurrency(sold.costType, price))
        Buy(sold, method);
    else
        TellOfLack(sold.costType);
}

void ChestSale::TellOfLack(CostType currency) const {
    const bool isCash = currency == CostType::Cash;
    if (place == Place::Opening)
        GameUtil::TipTrouble(isCash ? EErrorCode::CashNotEnough : EErrorCode::CoinNotEnough);
    else if (isCash)
        UIManager::Instance().ShowLackCashPopup();
    else
        UIManager::Instance().ShowLackCoinPopup();
}

void ChestSale::OnWatch() {
    if (!row) return;
    GAHelper::DesignEvent(Concat("buy_box_", row->itemId, "_free"));
    RewardVideo::Watch(kChannel, this, [this, sold = row] { Buy(*sold, EGetShopBoxMethod::WatchAd); });
}

// As long as this view exists, its window is told of the chest, even if the player has closed it meanwhile.
// `sold` is a row of the tables, which stay.
void ChestSale::Buy(const ShopData& sold, EGetShopBoxMethod method) {
    const bool isTutorial = method == EGetShopBoxMethod::GetFreeOne;
    SendWithRetry(
        [sale = Handle(*this)] { return bool(sale); },
        [id = sold.id, method](auto reply) { return NetworkManager::GetShopBox(id, method, reply); },
        [this, &sold, isTutorial](const std::vector<RewardItem>& rewards) {
            OnBought(sold, isTutorial, rewards);
        },
        {.answer = [sale = Handle(*this)](EErrorCode code) {
            if (sale) sale->OnFailure(code);
            return false; // the player is told as always
        }});
}

void ChestSale::OnBought(const ShopData& sold, bool isTutorial, const std::vector<RewardItem>& rewards) {
    if (isTutorial) {
        GuideManager::FinishGuideOpenChest(); // where no ShopWindow has done so at the click
        GAHelper::TutorialLog("fte_29");
        Player().FinishTutorial(ETutorialType::Chest);
        NetworkManager::FinishTutorial(ETutorialType::Chest);
    }
    Show(row); // the offers have changed: the free chest is gone, or one video less is left
    bought.Raise({&sold, rewards, isTutorial});
    RaiseMoneyChanged(true);
    SignalMgr::Raise<EGameEvent::BoxRefreshCount>();
}

void ChestSale::OnFailure(EErrorCode code) {
    if (code != EErrorCode::ProductNotFound && code != EErrorCode::ChestAdCD) return;
    refused.Raise();
    SignalMgr::Raise<EGameEvent::RefreshShopInfo>();
}

void ChestSale::Open(const BoughtChest& chest) {
    if (chest.rewards.empty()) return GameLog::LogError("Null box reward list");
    UIManager::Instance().ShowPopupWindow(
        EWindow::OpenBox,
        ShowOption::Data(OpenBoxWindowData{
            .rewardList = chest.rewards, .shopId = chest.row->id, .isTutorialOpen = chest.isTutorial}));
}

}
