#include "game/ui/cells/AchievementPopupView.h"

#include "common/tables/RewardTables.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(AchievementPopupView)

AchievementPopupView::AchievementPopupView()
    : achieveIcon(this, "icon"), achieveNameTxt(this, "name"), multiAchievePanel(this, "several"),
      viewBtn(this, "view", &AchievementPopupView::OnView),
      cancelBtn(this, "video", &AchievementPopupView::OnCancel), showTransition(this, "enter"),
      hideTransition(this, "leave") {}

void AchievementPopupView::OnCreate() {
    hideTransition->onComplete.Connect(this, [this] { Owner().SetActive(false); });
}

void AchievementPopupView::CheckShowAccomplishedAchievements() {
    auto keeper = Module<AchievementDataKeeper>::Instance();
    if (!keeper || IsPlaying()) return;
    const std::vector<AchievementItem> reached = keeper->AccomplishedAchievements();
    if (!reached.empty() && !GuideProxyManager::IsGuideUpgradeBall() &&
        !GuideProxyManager::IsGuideFragmentCompound())
        Show(reached);
}

void AchievementPopupView::Show(const std::vector<AchievementItem>& reached) {
    if (reached.empty()) return;
    Owner().SetActive(true);
    hideTransition->Stop();
    const bool several = reached.size() > 1;
    multiAchievePanel->SetActive(several);
    achieveIcon->Owner().SetActive(!several);
    achieveNameTxt->Owner().SetActive(!several);
    if (!several) {
        achieveIcon->SetSprite(GameResManager::GetAchievementSprite(reached[0].id));
        if (const auto* row = FindRow<AchievementData>(reached[0].id))
            achieveNameTxt->SetText(LocalizeKey::Get(row->name));
    }
    cancelBtn->Owner().SetActive(RewardVideo::AreThere());
    RewardVideo::Offer(EVideoChannel::sevenday_reward_video);
    showTransition->Play();
    showing = true;
    shownAt = Clock::GameTime();
}

void AchievementPopupView::OnUpdate() {
    constexpr double kSeconds = 5;
    cancelBtn->SetInteractable(RewardVideo::IsReady());
    GiveWay();
    if (IsPlaying() || Clock::GameTime() - shownAt > kSeconds) Hide();
}

// It would cover a popup's close button, so it waits until that has gone. Its own list has room for it.
void AchievementPopupView::GiveWay() {
    const UIManager& ui = UIManager::Instance();
    const bool isInTheWay =
        ui.currentPopupWindowCount() > 0 && ui.Front()->WindowId() != EWindow::Achievement;
    CanvasGroup& group = CanvasGroup::Of(Owner());
    group.blocksTouches = !isInTheWay;
    if (isInTheWay) {
        group.alpha = 0;
        shownAt = Clock::GameTime();
    } else if (std::exchange(waits, false)) {
        group.alpha = 1;
    }
    waits = isInTheWay;
}

bool AchievementPopupView::IsPlaying() { return UIManager::Instance().userOperationUI(); }

void AchievementPopupView::Hide() {
    if (std::exchange(showing, false)) hideTransition->Play();
}

void AchievementPopupView::OnView() {
    Hide();
    UIManager& ui = UIManager::Instance();
    if (!ui.GetPopupWindow(EWindow::Achievement))
        ui.ShowPopupWindow(EWindow::Achievement, ShowOption::Data(int(Plain)));
}

void AchievementPopupView::OnCancel() {
    Hide();
    UIManager::Instance().ShowPopupWindow(EWindow::Achievement, ShowOption::Data(int(WithVideo)));
}

}
