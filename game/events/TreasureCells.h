// What treasures show of their prizes.
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

// A chest of a board. Once it is open, it holds its prize.
class TreasureCell final : public View {
public:
    std::function<void()> tell; // that it was tapped

    void Show(const TreasureItem* opened, const std::string& chestPicture); // null: still closed
    engine::Task Open();                                                    // jumps, and its lid is up

private:
    void OnTap() {
        if (tell) tell();
    }

    std::string picture; // of the closed chest
    Part<engine::Image> chest{this, "chest"}, icon{this, "icon"};
    Part<engine::Text> num{this, "num"};
    Part<MonoTransition> jump{this, "jump"};
    Part<engine::Button> button{this, ".", &TreasureCell::OnTap};
};

// A prize of the ring.
class TreasureNode final : public View {
public:
    enum class Group { Front, Mid, Behind, All }; // that lights up together

    Group type = Group::All;
    int mCount = 0; // how often the light has stood here since a draw began

    void Show(const TreasureItem& item);
    void SetSelect(bool on) { select->SetActive(on); }
    void SetSelectAnim(float seconds); // lights up for a moment
    void ClearSelectAnim();
    engine::Task Flash(float seconds, int times);

    COMPONENT_FIELDS()

private:
    Part<engine::Image> card{this, "."}, icon{this, "icon"};
    Part<engine::Text> num{this, "num"};
    Part<> select{this, "select"};
    engine::TaskHandle light;
};

// One of the best balls, below the name of its type.
class TreasureBall final : public View {
public:
    std::function<void()> tell;

    void Show(const EquipmentData& ball, bool showsType);
    void SetSelected(bool on) { select->SetActive(on); }
    void SetChecked(bool on) { checked->SetActive(on); }

private:
    void OnTap() {
        if (tell) tell();
    }

    Part<engine::Image> icon{this, "icon"};
    Part<engine::Text> type{this, "type"}, name{this, "name"};
    Part<> select{this, "select"}, checked{this, "checked"};
    Part<engine::Button> button{this, ".", &TreasureBall::OnTap};
};

}
