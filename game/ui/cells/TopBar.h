// Who the player is and what they own, along the upper edge of many windows.
#pragma once
#include "engine/canvas/Button.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/cells/PurseView.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/PlayerBadge.h"
#include "game/ui/framework/widgets/RedDotControl.h"

namespace game {

class TopBar final : public View {
public:
    void SetupPlayerInfo(); // shows the player and their money as they are now
    void UpdateMailDot();
    void UpdateAchievementDot();
    void ShowMenu(bool shown); // the button of the menu with achievements and settings
    void ShowTop();            // slides it in, and out
    void HideTop();

    void OnCreate() override;
    void OnUpdate() override;

private:
    void ShowPlayer();
    void OnChangeInteractable(bool interactable);
    void OnAvatar();
    void OnMail();
    void OnAchievement();
    void OnSetting();
    void OnShowSettingBubblePopup();
    void SlideTo(float y);

    Part<> bar{this, "bar"}, eloObj{this, "elo", Optional}, menu{this, "menu"};
    Part<PlayerBadge> player{this, "player"};
    Part<PurseView> coins{this, "coin"}, cash{this, "cash"};
    Part<engine::Text> eloScore{this, "elo", Optional};
    Part<engine::Button> avatarBtn{this, "player", &TopBar::OnAvatar}, mailBtn{this, "mail", &TopBar::OnMail},
        achievementBtn{this, "bubble/achievements", &TopBar::OnAchievement},
        settingBtn{this, "bubble/settings", &TopBar::OnSetting},
        settingEntranceBtn{this, "entrance", &TopBar::OnShowSettingBubblePopup};
    Part<RedDotControl> mailDot{this, "mail/dot"}, achieveDot{this, "bubble/achievements/dot"},
        settingDot{this, "entrance/dot"};

    Part<BubblePopupWindow> settingBubblePopup{this, "bubble"};
    bool isHidden = false;
    Subscriptions subscriptions;
};

}
