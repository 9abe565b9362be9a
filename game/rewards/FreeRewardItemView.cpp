/*
 * Shows one gift in one of three states, free to take, to be taken for a video, or waiting with a
 * countdown, and asks the server for it. RefreshView picks the state and OnUpdate keeps the button
 * and dot right while the gift is ready. Both buttons lead to Get, one at once and the other
 * through the video. OnGetReward then raises a signal that makes the bonus window refresh its
 * gifts, this one included.
 */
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
    // The view doesn't refresh itself: the bonus window hears this and calls RefreshView, which
    // then asks for the time left again.
    remainTimeTxt->ended.Connect(this, [] { SignalMgr::Raise<EGameEvent::UpdateBonusDot>(); });
}

void FreeRewardItemView::RefreshView() {
    // Everything is put away first, so that a gift the server hasn't named shows no button and
    // OnUpdate leaves it alone.
    isReady = false;
    for (Object* part : {&rewardBtn->Owner(), &watchAdBtn->Owner(), wait.Get()}) part->SetActive(false);
    dot->Hide();
    if (!Bonus().GetFreeRewardInfo(config->id))
        return GameLog::LogErrorFormat("Cannot get free reward info id {0}", config->id);
    ShowReward();
    const double seconds = Bonus().GetFreeRewardCD(config->id);
    isReady = seconds <= 0;
    wait->SetActive(!isReady);
    // A waiting gift ends here, with both buttons and the dot still hidden.
    if (!isReady) return remainTimeTxt->CountDown(Countdown(seconds));
    Button& button = NeedsVideo() ? *watchAdBtn : *rewardBtn;
    button.Owner().SetActive(true);
    // Done at once, so that the dot doesn't wait for the next OnUpdate.
    UpdateButton();
}

void FreeRewardItemView::ShowReward() {
    // For a card, rewardNum is the id of the card and not an amount, so the number shown is a
    // fixed 1 and no multiple applies.
    if (config->rewardType == EBonusRewardType::Card) {
        rewardIcon->SetSprite(
            GameResManager::GetItemSprite({.id = config->rewardNum, .type = EItemType::Card}));
        return rewardNumTxt->SetText(GameUtil::GetCountString(1));
    }
    const bool isCoin = config->rewardType == EBonusRewardType::Coin;
    rewardIcon->SetSprite(
        GameResManager::GetCurrencySprite(isCoin ? CurrencyType::Coin : CurrencyType::Cash));
    rewardNumTxt->SetText(GameUtil::GetCountString(config->rewardNum * Multiple()));
}

// Subscribers get more. The server counts by the same rule (FreeGifts.h).
int FreeRewardItemView::Multiple() const {
    const SubscriptionData& perks = PerttyManager::SubscriptionConfigData();
    // PerkFor gives a pointer to a member, which picks this gift's percentage out of the
    // subscription's data.
    const int percent = perks.*PerkFor(*config); // each gift has a perk
    return GiftMultiple(*config, Perks().IsSubscription() ? percent : 0);
}

// Where there are no videos, the gift is free all the same.
bool FreeRewardItemView::NeedsVideo() const { return config->isWatchAd && RewardVideo::AreThere(); }

void FreeRewardItemView::OnUpdate() {
    // Videos can become ready or run out between refreshes. A gift that isn't ready has no visible
    // button to update.
    if (isReady) UpdateButton();
}

// The red dot says that the gift can be taken at once.
void FreeRewardItemView::UpdateButton() {
    if (NeedsVideo()) RewardVideo::UpdateButton(*watchAdBtn); // rests until a video is ready
    // A gift without a video has its dot as soon as it is ready; one that needs a video has it
    // only while a video is ready too.
    dot->ShowIf(!NeedsVideo() || RewardVideo::IsReady());
}

// ---- taking it

void FreeRewardItemView::OnClickReward() {
    Get();
    if (config->rewardType == EBonusRewardType::Coin) GAHelper::DesignEvent("free_coin");
}

void FreeRewardItemView::OnWatchAd() {
    // Coins are the default; cash and cards replace both values.
    EVideoChannel channel = EVideoChannel::coins_video;
    const char* event = "coin_video";
    if (config->rewardType == EBonusRewardType::Cash) {
        channel = EVideoChannel::cash_video;
        event = "cash_video";
    } else if (config->rewardType == EBonusRewardType::Card) {
        channel = EVideoChannel::card_video;
        event = "card_video";
    }
    // Get runs as the callback of the video, while the event below is sent right after the call to
    // Watch.
    RewardVideo::Watch(channel, this, &FreeRewardItemView::Get);
    GAHelper::DesignEvent(event);
}

void FreeRewardItemView::Get() {
    if (!Bonus().bonusInfo) return;
    // The first function tells whether this view still exists, so that retries can stop once it is
    // gone. The id is copied, so sending doesn't touch the view.
    SendWithRetry([self = Handle<FreeRewardItemView>(*this)] { return bool(self); },
                  [id = config->id](auto reply) { return NetworkManager::GetFreeReward(id, reply); },
                  Guarded(this, &FreeRewardItemView::OnGetReward), {.answer = AnswerBonusRefusal});
}

void FreeRewardItemView::OnGetReward(const std::optional<RewardItem>& reward) {
    SignalMgr::Raise<EGameEvent::UpdateFreeRewardInfo>();
    RaiseMoneyChanged();
    UIManager& ui = UIManager::Instance();
    if (reward) ui.ShowReward(*reward);
    const auto& info = Bonus().bonusInfo;
    // The offer to double is for cash alone, and needs the server's toggle as well as videos on
    // this device. The info is checked again, as this runs later than the check in Get.
    const bool canHaveMore = config->rewardType == EBonusRewardType::Cash && info &&
                             info->doubleCashRewardToggle && RewardVideo::AreThere();
    if (canHaveMore) ui.ShowPopupWindow(EWindow::BonusDoubleCash);
    Bonus().CheckSyncSkyFallPackage();
}

}
