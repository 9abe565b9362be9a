// The cells in which the treasures (ActivityWnd.cpp) show their prizes: chests on the board, places on the
// ring, and the balls that can be hidden in a chest.
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

class ShowcaseView;

void ShowTreasureBall(ShowcaseView& showcase, int id); // a large picture of it
void TellOfTreasurePrize(); // once it was shown: whoever shows money, balls or the treasure is out of date

// A chest of a board. Once it is open, it holds its prize.
class TreasureCell final : public View {
public:
    std::function<void()> tell; // called by a tap

    // `opened`: the prize that it has held; null: it is still closed.
    void Show(const TreasureItem* opened, const std::string& chestPicture);
    engine::Task Open(); // shows how it jumps and opens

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

// A prize on the ring. It lights up when the ring's light comes by (FindTreasureView).
class TreasureNode final : public View {
public:
    enum class Group { Front, Mid, Behind, All };

    Group type = Group::All; // the prizes of a group light up together; set by the layout
    int mCount = 0;          // how often the light has stood here since a draw began

    void Show(const TreasureItem& item);
    // Each of these puts out what SetSelectAnim has lit.
    void SetSelectAnim(float seconds);            // lights up for so long, with a sound
    void ClearSelectAnim();                       // takes the light away
    engine::Task Flash(float seconds, int times); // `seconds`: on, and then off again

    COMPONENT_FIELDS()

private:
    void SetSelect(bool on) { select->SetActive(on); } // its light

    Part<engine::Image> card{this, "."}, icon{this, "icon"};
    Part<engine::Text> num{this, "num"};
    Part<> select{this, "select"};
    engine::TaskHandle light; // ends that of SetSelectAnim
};

// One of the best balls.
class TreasureBall final : public View {
public:
    std::function<void()> tell; // called by a tap

    // `showsType`: the name of its type stands above it. If the player's own can't get any better, this
    // says instead how many coins another one brings.
    void Show(const EquipmentData& ball, bool showsType);
    void SetSelected(bool on) { select->SetActive(on); } // it can be replaced now
    void SetChecked(bool on) { checked->SetActive(on); } // it is the chosen one of its type

private:
    void OnTap() {
        const auto call = tell; // which may fill this cell anew, and so replace itself
        if (call) call();
    }

    Part<engine::Image> icon{this, "icon"};
    Part<engine::Text> type{this, "type"}, name{this, "name"};
    Part<> select{this, "select"}, checked{this, "checked"};
    Part<engine::Button> button{this, ".", &TreasureBall::OnTap};
};

}
