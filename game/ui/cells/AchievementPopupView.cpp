#include "game/ui/cells/AchievementPopupView.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Clock.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(AchievementPopupView)
DEFINE_FIELDS(AchievementPopupView, covers)

void AchievementPopupView::OnCreate() {
    leave->onComplete.Connect(this, [this] { SetVisible(false); });
}

void AchievementPopupView::OnDisable() {
    isShown = false;
    if (notice) SetVisible(false); // it may have gone before
}

void AchievementPopupView::SetVisible(bool isVisible) {
    notice->SetActive(isVisible);
    if (covers) CanvasGroup::Of(*covers).alpha = isVisible ? 0 : 1;
}

void AchievementPopupView::OnUpdate() {
    constexpr double kSeconds = 5;
    if (!isShown) return ShowNext();
    RewardVideo::UpdateButton(*video);
    if (UIManager::Instance().InFront() == EFront::Page) secondsSeen += Clock::FrameDelta();
    if (secondsSeen > kSeconds) Hide();
}

// Looks for achievements that nobody has told the player of.
void AchievementPopupView::ShowNext() {
    constexpr double kPause = 0.5; // seconds
    if (Clock::RealTime() < nextLook) return;
    nextLook = Clock::RealTime() + kPause;
    AchievementDataKeeper* keeper = Module<AchievementDataKeeper>::Instance();
    if (!keeper || keeper->AchievementRewardNum() == 0 || !UIManager::Instance().IsFree()) return;
    const bool isGuided = Player().guideToturial || GuideManager::guiding();
    if (isGuided || !UserFeatureManager::Instance().TryToUnlock(Features::Achievement)) return;
    Show(keeper->AccomplishedAchievements()); // which returns each only once
}

void AchievementPopupView::Show(const std::vector<AchievementItem>& reached) {
    if (reached.empty()) return;
    const AchievementItem& first = reached.front();
    const auto* row = FindRow<AchievementData>(first.id);
    const bool isOne = reached.size() == 1, hasVideos = RewardVideo::AreThere();
    const std::string ownName = row ? row->name : "";
    SetVisible(true);
    leave->Stop();
    several->SetActive(!isOne);
    icon->Owner().SetActive(isOne);
    icon->SetSprite(GameResManager::GetAchievementSprite(first.id));
    name->SetKey(isOne ? ownName : "achievements_reached");
    video->Owner().SetActive(hasVideos);
    ApplyStyle(*notice, hasVideos ? "notice-with-video" : "notice-plain");
    RewardVideo::Offer(EVideoChannel::sevenday_reward_video); // as their window does
    enter->Play();
    isShown = true;
    secondsSeen = 0;
}

void AchievementPopupView::Hide() {
    if (!isShown) return;
    isShown = false;
    leave->Play();
}

void AchievementPopupView::Open(Claim claim) {
    Hide();
    UIManager::Instance().ShowPopupWindow(EWindow::Achievement, ShowOption::Data(int(claim)));
}

}
