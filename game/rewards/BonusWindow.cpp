/*
 * Runs a popup of two pages, both drawn from the shared Bonus() data. Entering draws the pages
 * from what is known so far, then subscribes to signals, and asks the server for the data if there
 * is none. From then until leaving begins, the signals drive the refreshes. The gift of the day
 * can be asked for from the reward button, a day's card, the video button or SevenRewardPopup;
 * these paths meet in GetSevenDayReward, whose answer comes to OnGetSevenDayReward. The timed
 * gifts take themselves in FreeRewardItemView and report back by signal.
 */
#include "common/records/CommonRecords.h"
#include "common/tables/RewardTables.h"
#include "engine/scene/Layout.h"
#include "game/api/BonusRoutes.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/rewards/FreeRewardItemView.h"
#include "game/rewards/SevenDayViews.h"
#include "game/rewards/VideoRewardItemView.h"
#include "game/ui/actions/BindAccount.h"
#include "game/ui/actions/BonusErrors.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/actions/TaskChests.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/BonusWindowData.h"
#include "game/ui/openings/SevenRewardWindowData.h"

using namespace engine;

namespace game {

// What players get for nothing, on two pages. One has gifts that come back after some hours, and chests for
// tasks. The other has the gifts of seven days, one for each day on which the player is here.
class BonusWindow final : public WindowBase {
public:
    static BonusWindowData Sample() { return {}; }
    static void FillSample();

    void OnCreate() override;
    void OnUpdate() override {
        // Whether a video is ready can change while the window is open, so the button is brought
        // up to date here and not just in RefreshView.
        RewardVideo::UpdateButton(*sevenDayAdBtn, Bonus().IsSevenDayRewardAvailable());
    }

private:
    void OnEnterBegin(const std::any& opened) override;
    void OnLeaveBegin() override;
    // Tells the listeners whether the gift of the day was taken during this showing, which is why
    // OnEnterBegin resets the flag.
    void OnLeaveEnd() override { SignalMgr::Raise<EGameEvent::OnCloseBonus>(sevenRewarded); }

    void RefreshView();
    void ReportOffers(int page);

    // ---- gifts that come back, and chests for tasks
    void RefreshFreeRewardInfo();
    void ShowChests();
    void FitGifts();
    // Linking can outlast the window, so the refresh is wrapped in WhileShown.
    void OnBindFacebook() { BindAccount(ELoginType::Facebook, WhileShown(&BonusWindow::RefreshView)); }
    void OnCloseOpenBox();

    // ---- seven days
    void RefreshSevenDayInfo();
    void ShowDays(const SevenDayInfo& info);
    void ClickGetReward();
    void OnSevenDayAd();
    void OnSevenDayWatched() { GetSevenDayReward(true); }
    void GetSevenDayReward(bool isWatchAd);
    void OnGetSevenDayReward(const std::vector<RewardItem>& rewards);

    static constexpr auto kChannel = EVideoChannel::sevenday_reward_video;

    Part<TabBar> tabs{this, "tabs"};
    Part<PageView> screenView{this, "pages"};
    Part<> room{this, "room"}, freeRewardParent{this, "gifts"}, days{this, "days"}, lastDay{this, "lastDay"};
    Part<VideoRewardItemView> videoRewardItemView{this, "videoChest"}, bindFbItemView{this, "linkChest"};
    Part<SevenDayRewardEquipView> sevenDayRewardEquip{this, "ball"};
    Part<RedDotControl> sevenDayRewardDot{this, "reward/dot"};
    Part<Button> bindFacebookBtn{this, "bindFacebook", &BonusWindow::OnBindFacebook},
        sevenDayRewardBtn{this, "reward", &BonusWindow::ClickGetReward},
        sevenDayAdBtn{this, "video", &BonusWindow::OnSevenDayAd};
    // Filled in OnEnterBegin and emptied in OnLeaveBegin, so a window that has left doesn't answer
    // signals.
    Subscriptions subscriptions;
    bool sevenRewarded = false; // the gift of the day was taken since the window has opened
};
REGISTER_WINDOW(Bonus, BonusWindow, Popup, "Popup/Bonus", "免费/登录奖励界面")

void BonusWindow::FillSample() {
    constexpr int kMinute = 60, kHour = 60 * kMinute;
    // The second number of a gift is in seconds: 42 * 60 + 10 = 2530 for gift 3, and 7 * 3600 + 5
    // * 60 = 25500 for gift 4. Days count from 0, so currentIndex 3 makes the fourth day the one
    // to take, with three taken before it and the rest still to come.
    Bonus().StoreBonusInfo(
        {.sevenDayInfo = {.sevenRewardIds = Tables().GetKeyList<SevenRewardData>(),
                          .currentIndex = 3,
                          .canReward = true},
         .freeRewardList = {{1, 0}, {2, 0}, {3, 42 * kMinute + 10}, {4, 7 * kHour + 5 * kMinute}, {5, 0}},
         .watchedVideoNum = 3,
         .resetTime = 5 * kHour});
}

void BonusWindow::OnCreate() {
    for (const FreeRewardData& row : Tables().GetAllData<FreeRewardData>()) {
        Object* cell = Instantiate("Cell/FreeReward", freeRewardParent.Get());
        // SetData has to come before the first RefreshView, as the view reads its row without a
        // check for null.
        if (cell) cell->Need<FreeRewardItemView>().SetData(row);
    }
    // Done after the loop, so that cells made there don't end up behind the chests. The chest for
    // linking is moved second and so comes last.
    videoRewardItemView->Owner().SetAsLastSibling();
    bindFbItemView->Owner().SetAsLastSibling();
    screenView->changing.Connect(this, &BonusWindow::ReportOffers);
}

// The page is chosen before anything is drawn or reported. Without data the window stays on the
// page it had.
void BonusWindow::OnEnterBegin(const std::any& opened) {
    if (const auto* data = OpenedWith<BonusWindowData>(opened)) screenView->ChangeTo(int(data->page), false);
    sevenRewarded = false;
    sevenDayAdBtn->Owner().SetActive(RewardVideo::AreThere());
    RefreshView();
    // Opening on a page needn't count as a change of page, so the page at the start is reported
    // here.
    ReportOffers(screenView->Current());
    // Clearing first keeps a second entry from handling a signal twice.
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::UpdateFreeRewardInfo>(this, &BonusWindow::RefreshFreeRewardInfo);
    // FreeRewardItemView raises this when its countdown ends, which is how a gift turns from
    // waiting to ready. RefreshView must not raise it itself, or the two would call each other
    // without end.
    subscriptions.Add<EGameEvent::UpdateBonusDot>(this, &BonusWindow::RefreshView);
    subscriptions.Add<EGameEvent::SubscriptionSyncData>(this, &BonusWindow::RefreshFreeRewardInfo);
    // SevenRewardPopup raises this with true if the video was watched, and the value arrives as
    // isWatchAd.
    subscriptions.Add<EGameEvent::GetSevenDayReward>(this, &BonusWindow::GetSevenDayReward);
    subscriptions.Add<EGameEvent::ClickSevenRewardItem>(this, &BonusWindow::ClickGetReward);
    subscriptions.Add<EGameEvent::OnCloseOpenBox>(this, &BonusWindow::OnCloseOpenBox);
    // Until the answer comes, the refreshes above return early and leave the pages as they are.
    if (!Bonus().bonusInfo) // it got lost after the sign-in
        Request([](auto reply) { return NetworkManager::GetBonusInfoRequest(reply); },
                &BonusWindow::RefreshView);
}

void BonusWindow::OnLeaveBegin() {
    // Cleared before the signal is raised, or this window would refresh itself while it leaves.
    subscriptions.Clear();
    SignalMgr::Raise<EGameEvent::UpdateBonusDot>();
}

// The first page has buttons for videos.
void BonusWindow::ReportOffers(int page) {
    // Pages are numbered by EBonusPage, as in OnEnterBegin.
    if (page != int(EBonusPage::FreeReward)) return;
    for (EVideoChannel channel : {EVideoChannel::coins_video, EVideoChannel::cash_video})
        RewardVideo::Offer(channel);
}

void BonusWindow::RefreshView() {
    RefreshFreeRewardInfo();
    RefreshSevenDayInfo();
}

// ---- gifts that come back, and chests for tasks

void BonusWindow::RefreshFreeRewardInfo() {
    // ShowChests reads bonusInfo without a check, so it relies on this one.
    if (!Bonus().bonusInfo) return;
    tabs->ShowCount(int(EBonusPage::FreeReward), Bonus().GetFreeRewardDotCount());
    const bool isLinked = !Player().facebookId.empty();
    bindFacebookBtn->Owner().SetActive(FacebookHelper::isSupported() && !isLinked);
    for (FreeRewardItemView* gift : freeRewardParent->AllInChildren<FreeRewardItemView>(true))
        gift->RefreshView();
    // The chests come first, since FitGifts chooses its styles by which of them are active.
    ShowChests();
    FitGifts();
}

// Shows each chest as long as its task can be done here, or is done and the chest waits. Only called once
// the server has told of the gifts.
void BonusWindow::ShowChests() {
    // Linking alone doesn't end this: it stays true until the chest has been taken. The button
    // above, in contrast, goes as soon as there is a facebookId.
    const bool canLink = FacebookHelper::isSupported() && !Bonus().bonusInfo->bindFacebookRewarded;
    videoRewardItemView->Owner().SetActive(RewardVideo::AreThere() || Bonus().CanRewardVideoTask());
    bindFbItemView->Owner().SetActive(canLink || Bonus().CanRewardBindFacebook());
    videoRewardItemView->RefreshView();
    bindFbItemView->RefreshView();
}

// Without chests, the gifts take their room.
void BonusWindow::FitGifts() {
    // One chest is enough for the crowded styles. The room, the list and the gifts take theirs
    // from the same answer, so that their sizes fit together.
    const bool hasChests =
        videoRewardItemView->Owner().IsActiveSelf() || bindFbItemView->Owner().IsActiveSelf();
    ApplyStyle(*room, hasChests ? "room-many" : "room-few");
    ApplyStyle(*freeRewardParent, hasChests ? "gifts-many" : "gifts-few");
    for (FreeRewardItemView* gift : freeRewardParent->AllInChildren<FreeRewardItemView>(true))
        ApplyStyle(gift->Owner(), hasChests ? "gift-many" : "gift-few");
}

// A package may fall from the sky after the last chest.
void BonusWindow::OnCloseOpenBox() {
    // While another chest is still open, the check waits for the close of that one.
    if (!UIManager::Instance().GetPopupWindow(EWindow::OpenBox)) Bonus().CheckSyncSkyFallPackage();
}

// ---- seven days

void BonusWindow::RefreshSevenDayInfo() {
    const SevenDayInfo* info = Bonus().GetSevenDayInfo();
    // An empty list has to stop here, because ShowDays takes its last element with back().
    if (!info || info->sevenRewardIds.empty()) return;
    ShowDays(*info);
    // The button, its text, the dot and the count on the tab follow the one flag, so they can't
    // disagree.
    sevenDayRewardBtn->SetInteractable(info->canReward);
    NeedInside<Text>(sevenDayRewardBtn->Owner())
        .SetKey(info->canReward ? "get_reward" : "activity_availabel_tomorrow");
    sevenDayRewardDot->ShowIf(info->canReward);
    tabs->ShowCount(int(EBonusPage::SevenDayReward), info->canReward ? 1 : 0);
}

// The last day has a larger card if it brings a ball.
void BonusWindow::ShowDays(const SevenDayInfo& info) {
    std::vector<SevenDayRewardItemView*> cards = days->AllInChildren<SevenDayRewardItemView>(true);
    // The last card lies apart from the others and is added at the end, so that a card's place in
    // the list is its day. With six cards in days, lastDay gets index 6.
    cards.push_back(&lastDay->Need<SevenDayRewardItemView>());
    // The smaller size is the limit: if the server names fewer days than there are cards, the
    // spare cards keep what they showed.
    for (std::size_t day = 0; day < std::min(cards.size(), info.sevenRewardIds.size()); day++)
        cards[day]->SetSevenDayConfigId(info.sevenRewardIds[day], int(day));
    const auto* last = FindRow<SevenRewardData>(info.sevenRewardIds.back());
    const bool isEquip = last && last->rewardType == EItemType::Equip;
    // For equipment, numOrId is the id of a row. If that row is missing, ball stays null and the
    // plain card is shown.
    const auto* ball = isEquip ? FindRow<EquipmentData>(last->numOrId) : nullptr;
    // Just one of the two is visible. The plain card was filled above even if it is now hidden.
    lastDay->SetActive(!ball);
    sevenDayRewardEquip->Owner().SetActive(ball);
    if (ball) sevenDayRewardEquip->SetSevenDayEquip(*ball);
}

// SevenRewardPopup offers to double the gift, and then raises GetSevenDayReward.
void BonusWindow::ClickGetReward() {
    if (!Bonus().IsSevenDayRewardAvailable()) return; // also before the server has told of the gifts
    // Reading bonusInfo is fine here, as the check above has already returned if there is none.
    const bool canDouble = Bonus().bonusInfo->doubleSevenRewardToggle && RewardVideo::IsReady();
    if (!canDouble) return GetSevenDayReward(false);
    // Empty data carries no achievement, which makes the popup offer the gift of the day.
    UIManager::Instance().ShowPopupWindow(EWindow::SevenRewardPopup,
                                          ShowOption::Data(SevenRewardWindowData{}));
}

void BonusWindow::OnSevenDayAd() {
    // Leads to the doubled gift without SevenRewardPopup in between.
    RewardVideo::Watch(kChannel, this, WhileShown(&BonusWindow::OnSevenDayWatched));
}

// Asks the server for the gift; twice as much after a video.
void BonusWindow::GetSevenDayReward(bool isWatchAd) {
    const SevenDayInfo* info = Bonus().GetSevenDayInfo();
    if (!info) return;
    const char* event = isWatchAd ? "sevenday_reward_video" : "sevenday_reward";
    GAHelper::DesignEvent(event);
    // The day is reported from 1: with currentIndex 3 and a video, the name is
    // sevenday_reward_video_4. Both events count the asking, not the answer.
    GAHelper::DesignEvent(Concat(event, '_', info->currentIndex + 1));
    Request([isWatchAd](auto reply) { return NetworkManager::GetSevenDayReward(isWatchAd, reply); },
            &BonusWindow::OnGetSevenDayReward, {.answer = AnswerBonusRefusal});
}

void BonusWindow::OnGetSevenDayReward(const std::vector<RewardItem>& rewards) {
    // OnLeaveEnd passes this on when the window has closed.
    sevenRewarded = true;
    RefreshSevenDayInfo();
    UIManager::Instance().ShowReward(rewards, {});
    RaiseMoneyChanged();
    Bonus().CheckSyncSkyFallPackage();
}

}
