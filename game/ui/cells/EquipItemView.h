// Cells that show a ball, pins, a reward or another item. Fill a cell before its marks: that clears them.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Button.h"
#include "game/ui/cells/BallProgress.h"
#include "game/ui/framework/widgets/LevelStarView.h"

namespace game {

class EquipItemBase : public View {
public:
    std::function<void(EquipItemBase& cell)> clickHandler;
    int index = 0;                              // in its list
    const EquipmentData* equipConfig = nullptr; // the ball or pins that are shown; null: something else is
    std::optional<EquipItem> equipItem;         // the same, if somebody owns them

    virtual void SetNewCommonEquipmentDisplay(const EquipmentData& row, int count = 1) = 0;
};

// For the layouts "Cell/EquipItem" and "Cell/EquipCard", which can be pressed.
class EquipItemView final : public EquipItemBase {
public:
    void OnCreate() override;

    // ---- balls and pins. An unknown one, or null, leaves the cell as it is.
    void SetNewEquipmentData(const EquipmentData* row);       // that nobody owns yet: with its first level
    void SetNewEquipItemInList(const EquipItem& item);        // with level, experience and all marks
    void SetEquipItem(const EquipItem& item);                 // pins with the time left, balls with stars
    void SetEquipData(const EquipmentData& row);              // only its picture, name and class
    void SetEquipLevelupItem(const EquipItem& item);          // to be ticked, unless it is locked
    void SetEquipMaxPreview(const EquipItem& item);           // as good as it can get
    void SetNewCommonEquipmentDisplay(const EquipItem& item); // large, with its level
    void SetNewCommonEquipmentDisplay(const EquipmentData& row, int count = 1) override;

    // ---- anything
    void SetNewRewardItem(const RewardItem& reward);
    void SetNewItem(const Item& item);
    void SetMaterial(int materialId);

    // ---- marks
    void SetInteractable(bool reacts);
    void SetSelected(bool on) { selectGo->SetActive(on); }
    void SetChecked(bool on) { checkedGo->SetActive(on); }
    void SetChoosed(bool on); // ticks the box that SetEquipLevelupItem shows
    void SetUse(bool on) { useGo->SetActive(on); }
    void SetLock(bool on) { lockSign->SetActive(on); }
    void ShowNewMask(bool on); // dark, as something that is still to be won
    void SetLockInfo();        // the same, and how to get it
    void SetViewed();          // the player has looked at it: it isn't new any more
    void ShowType();           // what kind of ball it is
    void ShowTopInfo();        // the same, in place of its level
    void SetNum(int num);      // "x3"
    void SetIconScale(float scale);
    void ShowLevelStarAnim(int level) { starView->ShowLevelAnim(level); }

private:
    void Clear();
    void Show(const engine::Assets::Sprite& picture, const std::string& name, const std::string& num,
              int quality);
    void ShowItem(const Item& item, const std::string& num, int quality);
    void ShowRow(const EquipmentData& row, std::optional<EquipItem> item, EquipQuality quality);
    void ShowEquipReward(const RewardItem& reward);
    void ShowLevel(const std::string& level);

    Part<engine::Button> itemBtn{this, ".", Optional};
    Part<engine::Image> card{this, "."}, crest{this, "crest"}, icon{this, "icon"},
        unlockEloIcon{this, "league"}, chooseToggle{this, "choose"};
    Part<engine::Text> crestTxt{this, "crest"}, nameTxt{this, "name"}, numTxt{this, "count"},
        ballTypeTxt{this, "type"}, levelTxt{this, "corner/level"}, unlockEloNameTxt{this, "unlock"};
    Part<BallProgress> experience{this, "exp"};
    Part<LevelStarView> starView{this, "stars"};
    Part<> levelGo{this, "corner/level"}, useGo{this, "corner/use"}, lockSign{this, "corner/lock"},
        arrow{this, "arrow"}, redDot{this, "dot"}, selectGo{this, "select"}, checkedGo{this, "checked"},
        clock{this, "count/clock"};
    int quality = 0; // an EquipQuality, or -1: it has none
};

// A small one, with a number beside it, for the layout "Cell/EquipLine".
class EquipItemViewWithQulity final : public EquipItemBase {
public:
    void SetNewCommonEquipmentDisplay(const EquipmentData& row, int count = 1) override;

private:
    Part<engine::Image> icon{this, "icon"}, card{this, "card"};
    Part<engine::Text> nameTxt{this, "name"}, number{this, "number"};
};

}
