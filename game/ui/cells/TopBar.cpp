#include "game/ui/cells/TopBar.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TopBar)

static constexpr float kHiddenAbove = 300; // canvas units over its place

// The keepers are there for all who see it, but perhaps no longer in OnUpdate.
void TopBar::OnCreate() {
    subscriptions.Add<EGameEvent::OnChangeAvatar>(this, &TopBar::ShowPlayer);
    subscriptions.Add<EGameEvent::OnGetPlayerFacebookAvatar>(this, &TopBar::ShowPlayer);
    subscriptions.Add<EGameEvent::OnChangeNation>(this, &TopBar::ShowPlayer);
    subscriptions.Add<EGameEvent::OnSyncData>(this, &TopBar::ShowPlayer);
    subscriptions.Add<EGameEvent::UpdateAchievement>(this, &TopBar::UpdateAchievementDot);
    subscriptions.Add<EGameEvent::SyncMailList>(this, &TopBar::UpdateMailDot);
    subscriptions.Add<EGameEvent::UpdateMailDot>(this, &TopBar::UpdateMailDot);
    subscriptions.Add<EGameEvent::ChangeTopBarInteractable>(this, &TopBar::OnChangeInteractable);
    SetupPlayerInfo();
}

// The keeper asks the server when achievements may have changed: their dot is here.
void TopBar::OnUpdate() {
    if (auto keeper = Module<AchievementDataKeeper>::Instance()) keeper->Update();
}

// ---- the player

void TopBar::SetupPlayerInfo() {
    coins->Update(true);
    cash->Update(true);
    ShowPlayer();
}

void TopBar::ShowPlayer() {
    player->SetPlayer(Player().GetPlayerInfo());
    player->SetId(Player().userId);
    if (!eloObj) return;
    eloObj->SetActive(Player().IsInLeague());
    eloScore->SetText(GameUtil::GetEloScoreString(Player().eloScore));
}

// ---- red dots

void TopBar::UpdateMailDot() {
    const auto mails = Module<MailDataKeeper>::Instance()->GetAllMail();
    mailDot->ShowCount(int(std::ranges::count_if(mails, &Mail::IsWaiting)));
}

void TopBar::UpdateAchievementDot() {
    const bool isOpen = UserFeatureManager::Instance().TryToUnlock(Features::Achievement);
    const int rewards = isOpen ? Module<AchievementDataKeeper>::Instance()->AchievementRewardNum() : 0;
    achieveDot->ShowCount(rewards);
    settingDot->ShowCount(rewards);
}

// ---- buttons

void TopBar::OnChangeInteractable(bool interactable) { CanvasGroup::Of(*bar).interactable = interactable; }

void TopBar::OnAvatar() {
    GAHelper::DesignEvent("click_profile");
    UIManager::Instance().ShowPopupWindow(EWindow::Profile);
}
void TopBar::OnMail() {
    UIManager::Instance().ShowPopupWindow(EWindow::MailList);
    GAHelper::DesignEvent("click_inbox");
}
void TopBar::OnAchievement() {
    GAHelper::DesignEvent("click_achievement");
    UIManager::Instance().ShowPopupWindow(EWindow::Achievement);
}
void TopBar::OnSetting() {
    GAHelper::DesignEvent("click_setting");
    UIManager::Instance().ShowPopupWindow(EWindow::Setting);
}
void TopBar::OnShowSettingBubblePopup() { UIManager::Instance().ShowBubblePopupWindow(*settingBubblePopup); }

// ---- coming and going

void TopBar::ShowMenu(bool shown) { menu->SetActive(shown); }

void TopBar::ShowTop() {
    if (isHidden) SlideTo(0);
    isHidden = false;
}
void TopBar::HideTop() {
    if (!isHidden) SlideTo(kHiddenAbove);
    isHidden = true;
}
void TopBar::SlideTo(float y) {
    constexpr float kSeconds = 0.3f;
    Tween::KillAll(*bar);
    Tween::Anchored(*bar->rect, {0, y}, kSeconds);
}

}
