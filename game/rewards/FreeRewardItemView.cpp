#include "game/rewards/FreeRewardItemView.h"

#include "common/records/RewardRecords.h"
#include "common/rules/FreeGifts.h"
#include "game/api/BonusRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/actions/BonusErrors.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(FreeRewardItemView)

void FreeRewardItemView::OnCreate() {
    remainTimeTxt->ended.Connect(this, [] { SignalMgr::Raise<EGameEvent::UpdateBonusDot>(); });
}

void FreeRewardItemView::RefreshView() {
    isReady = false;
    for (Object* part : {&rewardBtn->Owner(), &watchAdBtn->Owner(), wait.Get()}) part->SetActive(false);
    dot->Hide();
    if (!Bonus().GetFreeRewardInfo(config->id))
        return GameLog::LogErrorFormat("Cannot get free reward info id {0}", config->id);
    ShowReward();
    const double seconds = Bonus().GetFreeRewardCD(config->id);
    isReady = seconds <= 0;
    wait->SetActive(!isReady);
    if (!isReady) return remainTimeTxt->CountDown(Countdown(seconds));
    (NeedsVideo() ? watchAdBtn : rewardBtn)->Owner().SetActive(true);
    OnUpdate();
}

// The server gives as much; see there.
void FreeRewardItemView::ShowReward() {
    const bool isSubscriber = Module<PerttyManager>::Instance()->IsSubscription();
    const int times =
        GiftMultiple(*config, isSubscriber ? PerttyManager::SubscriptionConfigData().*PerkFor(*config) : 0);
    const bool isCard = config->rewardType == EBonusRewardType::Card;
    rewardIcon->SetSprite(
        isCard ? GameResManager::GetItemSprite({.id = config->rewardNum, .type = EItemType::Card})
               : GameResManager::GetCurrencySprite(
                     config->rewardType == EBonusRewardType::Coin ? CurrencyType::Coin : CurrencyType::Cash));
    rewardNumTxt->SetText(GameUtil::GetCountString(isCard ? 1 : config->rewardNum * times));
}

// Where there are none, it is free all the same.
bool FreeRewardItemView::NeedsVideo() const { return config->isWatchAd && RewardVideo::AreThere(); }

void FreeRewardItemView::OnUpdate() {
    if (!isReady) return;
    NeedsVideo() ? RewardVideo::UpdateButton(*watchAdBtn) : watchAdBtn->SetInteractable(true);
    watchAdBtn->IsInteractable() ? dot->Show() : dot->Hide();
}

// ---- taking it

EVideoChannel FreeRewardItemView::Channel() const {
    switch (config->rewardType) {
    case EBonusRewardType::Cash:
        return EVideoChannel::cash_video;
    case EBonusRewardType::Card:
        return EVideoChannel::card_video;
    default:
        return EVideoChannel::coins_video;
    }
}

void FreeRewardItemView::OnClickReward() {
    Get();
    if (config->rewardType == EBonusRewardType::Coin) GAHelper::DesignEvent("free_coin");
}

void FreeRewardItemView::OnWatchAd() {
    RewardVideo::Watch(Channel(), this, &FreeRewardItemView::Get);
    constexpr const char* events[] = {"coin_video", "cash_video", "card_video"};
    GAHelper::DesignEvent(events[std::size_t(config->rewardType)]);
}

void FreeRewardItemView::Get() {
    if (!Bonus().bonusInfo) return;
    SendWithRetry([self = Handle<FreeRewardItemView>(*this)] { return bool(self); },
                  [id = config->id](auto reply) { return NetworkManager::GetFreeReward(id, reply); },
                  Guarded(this, &FreeRewardItemView::OnGetReward), {.answer = AnswerBonusRefusal});
}

void FreeRewardItemView::OnGetReward(const std::optional<RewardItem>& reward) {
    SignalMgr::Raise<EGameEvent::UpdateFreeRewardInfo>();
    RaiseMoneyChanged();
    UIManager& ui = UIManager::Instance();
    if (reward) ui.ShowReward(*reward);
    if (config->rewardType == EBonusRewardType::Cash && Bonus().bonusInfo->doubleCashRewardToggle &&
        RewardVideo::AreThere())
        ui.ShowPopupWindow(EWindow::BonusDoubleCash);
    Bonus().CheckSyncSkyFallPackage();
}

}
