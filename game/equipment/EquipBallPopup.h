// One ball, with two sides. The detail shows what it can do, and what its next level takes. A tap on the lock
// turns to the other side, which pages through all balls (EquipBallPaging).
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Toggle.h"
#include "game/equipment/EquipBallPopupParts.h"
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/cells/BallProgress.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

class EquipBallPopup final : public WindowBase, public IGuide {
public:
    static constexpr EWindow kBehind = EWindow::Equip;
    engine::RectTransform* GetGuideItem(EGuideProxyType type, int step) override;
    std::vector<EGuideProxyType> GetGuideType() override { return {EGuideProxyType::BallUpgrade}; }

private:
    void OnEnterBegin(const std::any&) override;
    void OnEnterEnd(const std::any&) override;
    void OnLeaveBegin() override;

    int& ShownBallId() const;           // a row of EquipmentData
    const EquipItem* OwnedBall() const; // the shown one; null when the player has none

    // ---- what both sides have
    void RefreshSide();       // fills the one that is seen
    void Turn(bool toPaging); // to a side, without any buttons yet
    void ShowCommon(const EquipmentData& row);
    void ShowButtons(const EquipmentData& row);
    void ShowNextStep(const EquipItem& ball); // what its next level or class takes
    void ShowProgress(bool isSeen);           // the bar with its experience
    void ShowClass(const EquipmentData& row);
    void OnToggleMaxPreview(bool) { RefreshSide(); }

    // ---- the detail
    void NewRefreshView(); // turns to the detail, and fills it
    void ShowAttributes(const EquipAttributeInfo& info);
    void ShowLevel(const EquipmentData& row, int level); // or the highest, in the preview

    // ---- its next level or class
    void OnClickLevelUp();
    void TellWaysUp(const EquipItem& ball); // while it lacks experience for its next level
    void OnLevelUp(const std::optional<EquipItem>& levelupItem);
    engine::Task LevelupAnimation(EquipItem levelupItem);
    void Upgrade(const EquipItem& ball); // to the next class
    void OnUpgraded(const std::optional<EquipItem>& upgraded);
    void OnFuse(); // opens EquipLevelupWindow, where other balls are used up for this one
    void OnEquipBall();

    // ---- the side that pages through all balls
    void RefreshView();                 // turns to it, and fills it
    static std::vector<int> AllBalls(); // the owned ones first
    void Page(int way);                 // 1: to the next ball, -1: to the one before
    void OnLeftArrow() { Page(-1); }
    void OnRightArrow() { Page(1); }
    void OnLockEquip(); // locks the ball, so that it can't be used up for another one, or unlocks it
    void OnLocked();    // also turns to this side
    void OnObtain();

    engine::Handle<WindowBase> comparison; // of two balls, if this popup lies above it
    bool isPaging = false;                 // which side is seen
    engine::TaskHandle levelUp;            // the animation of a new level
    engine::Connection changed;

    using Self = EquipBallPopup;
    Part<ShowcaseView> equipIcon{this, "stage"};
    Part<engine::Text> selectEquipNameTxt{this, "title"}, qualityTxt{this, "class"}, levelTxt{this, "level"},
        coinAddDesc{this, "coins"};
    Part<CrestView> selectCardImg{this, "crest"};
    Part<engine::Toggle> maxPreviewToggle{this, "preview", &Self::OnToggleMaxPreview};
    Part<BallGauges> gauges{this, "gauges"};
    Part<BallProgress> expSlider{this, "exp"};
    Part<engine::Image> expImg{this, "expIcon"};
    Part<AttributeBars> attributes{this, "attributes"};
    Part<UnlockView> lockMask{this, "unlock"};
    Part<engine::Button> equipBtn{this, "equip", &Self::OnEquipBall},
        obtainBtn{this, "obtain", &Self::OnObtain}, equipLock{this, "lock", &Self::OnLockEquip},
        fuseBtn{this, "fuse", &Self::OnFuse}, leftArrowBtn{this, "left", &Self::OnLeftArrow},
        rightArrowBtn{this, "right", &Self::OnRightArrow};
    Part<UICostButton> levelUpBtn{this, "levelUp"};
    Part<engine::Image> lockImg{this, "lock/icon"};
    Part<> coinPanel{this, "coins"}, previewPanel{this, "previewPanel"}, upgradeEff{this, "upgradeEff"},
        detail{this, "detail"};
    Part<EquipBallPaging> paging{this, "paging"};
};

}
