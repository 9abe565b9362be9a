// Who the player is and what they own, along the upper edge of many windows. Its amounts count up or down to
// the new ones by themselves.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/PlayerBadge.h"
#include "game/ui/framework/widgets/RedDotControl.h"

#include <array>

namespace game {

class TopBar final : public View {
public:
    void SetupPlayerInfo();
    void UpdateMailDot();
    void UpdateAchievementDot();
    void ShowMenu(bool shown); // the button for achievements and settings
    void ShowTop();
    void HideTop();

    void OnCreate() override;
    void OnUpdate() override;

private:
    // An amount that counts up or down to what the player has.
    struct Counter {
        double shown = 0, target = 0, speed = 0; // a second
        void Follow(double amount, bool instant);
        bool Step(float seconds); // true when it has moved
    };

    void OnCoinChanged(bool instant) { Follow(0, instant); }
    void OnCashChanged(bool instant) { Follow(1, instant); }
    void Follow(int currency, bool instant);
    void ShowAmount(int currency);
    void ShowPlayer();
    void OnChangeInteractable(bool interactable);
    void OnAvatar();
    void OnAddCoin();
    void OnAddCash();
    void OnMail();
    void OnAchievement();
    void OnSetting();
    void OnShowSettingBubblePopup();
    void SlideTo(float y);

    Part<> bar{this, "bar"}, eloObj{this, "elo", Optional}, menu{this, "menu"};
    Part<PlayerBadge> player{this, "player"};
    Part<engine::Text> eloScore{this, "elo", Optional}, coinTxt{this, "coin/value"},
        cashTxt{this, "cash/value"};
    Part<engine::Button> avatarBtn{this, "player", &TopBar::OnAvatar},
        addCoinBtn{this, "coin", &TopBar::OnAddCoin}, addCashBtn{this, "cash", &TopBar::OnAddCash},
        mailBtn{this, "mail", &TopBar::OnMail},
        achievementBtn{this, "bubble/achievements", &TopBar::OnAchievement},
        settingBtn{this, "bubble/settings", &TopBar::OnSetting},
        settingEntranceBtn{this, "entrance", &TopBar::OnShowSettingBubblePopup};
    Part<RedDotControl> mailDot{this, "mail/dot"}, achieveDot{this, "bubble/achievements/dot"},
        settingDot{this, "entrance/dot"};

    Part<BubblePopupWindow> settingBubblePopup{this, "bubble"};
    std::array<Counter, 2> counters; // by CurrencyType
    bool isHidden = false;
    Subscriptions subscriptions;
};

}
