#include "game/rewards/VideoRewardItemView.h"

#include "common/tables/GlobalConfigData.h"
#include "game/api/BonusRoutes.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/actions/BonusErrors.h"
#include "game/ui/actions/TaskChests.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(VideoRewardItemView)
DEFINE_FIELDS(VideoRewardItemView, type, hidesIdleButton)

void VideoRewardItemView::OnCreate() {
    resetTimeTxt->ended.Connect(this, [] { NetworkManager::GetBonusInfoRequest({}); });
}

VideoRewardItemView::Stage VideoRewardItemView::FindStage() const {
    const bool isForVideos = type == ETaskRewardType::VideoTask;
    if (isForVideos && Bonus().bonusInfo->videoRewarded) return Stage::Taken;
    const bool isReady = isForVideos ? Bonus().CanRewardVideoTask() : Bonus().CanRewardBindFacebook();
    return isReady ? Stage::Ready : Stage::Doing;
}

void VideoRewardItemView::RefreshView() {
    const BonusWheelDataKeeper& keeper = Bonus();
    if (!keeper.bonusInfo) return;
    const int wanted = Tables().GlobalConfig()->videoTaskTimes;
    progressSlider->Set(float(keeper.watchedVideoNum()) / float(std::max(wanted, 1)));
    progressTxt->SetText(Concat(keeper.watchedVideoNum(), '/', wanted));
    // Linking an account has no progress to show. That of the videos may share its place with the button.
    const Stage stage = FindStage();
    const bool isDoing = stage == Stage::Doing, isReady = stage == Stage::Ready;
    const bool hasProgress = type == ETaskRewardType::VideoTask, sharesPlace = hasProgress && hidesIdleButton;
    progressPanel->SetActive(hasProgress && (isDoing || (isReady && !sharesPlace)));
    getBtn->Owner().SetActive(isReady || (isDoing && !sharesPlace));
    getBtn->SetInteractable(isReady);
    wait->SetActive(stage == Stage::Taken);
    if (stage == Stage::Taken) resetTimeTxt->CountDown(keeper.videoResetTime);
    if (chest) ShowCard(isReady);
}

void VideoRewardItemView::ShowCard(bool isReady) {
    if (const BoxData* box = TaskChest(type)) chest->SetSprite(GameResManager::GetChestIcon(box->box_res));
    redDot->ShowIf(isReady);
    const bool isSubscriber = Perks().IsSubscription(); // who gets several chests
    txtNum->Owner().SetActive(isSubscriber && type == ETaskRewardType::VideoTask);
    txtNum->SetText(GameUtil::GetCountString(PerttyManager::SubscriptionConfigData().adBoxAdd + 1));
}

void VideoRewardItemView::OnClickChest() {
    UIManager::Instance().ShowPopupWindow(EWindow::BonusVideoChestPopup,
                                          ShowOption::Data(type == ETaskRewardType::BindFacebook));
}

void VideoRewardItemView::OnGetReward() {
    SendWithRetry([self = Handle<VideoRewardItemView>(*this)] { return bool(self); },
                  [type = type](auto reply) { return NetworkManager::GetTaskReward(type, reply); },
                  Guarded(this, &VideoRewardItemView::OnGetTaskReward),
                  {.answer = [this](EErrorCode code) { return OnRefused(code); }});
}

void VideoRewardItemView::OnGetTaskReward(const std::optional<GetTaskRewardResponse>& reply) {
    taken.Raise();
    if (reply) ShowTaskChests(*reply, type);
}

bool VideoRewardItemView::OnRefused(EErrorCode code) {
    if (code == EErrorCode::RepeatGetReward) taken.Raise();
    return AnswerBonusRefusal(code);
}

}
