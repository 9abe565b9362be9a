// The line-up on EquipBallPage: the six balls that the player takes along to a play, in their order. A ball
// is dragged to another one's place, and they swap. A tap opens its menu, from which it can be swapped by
// taps, too. When the player wants to use a ball that isn't here, a tap says which one makes room for it.
#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/TouchTarget.h"
#include "game/equipment/EquipPageView.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

// Opens beside the ball that was tapped.
class LineUpMenu final : public BubblePopupWindow {
public:
    std::string ballUuid;          // of that ball, also when the menu has closed
    const EquipItem* Ball() const; // null when it is gone
    void SetBall(const EquipItem& ball);
    Part<engine::Button> swap{this, "swap"}, lock{this, "lock"}; // the line-up does what they say

private:
    void OnView();
    void OnFuse();

    Part<engine::Button> view{this, "view", &LineUpMenu::OnView}, fuse{this, "fuse", &LineUpMenu::OnFuse};
    Part<engine::Text> viewTxt{this, "view"}, lockTxt{this, "lock"};
};

class LineUpView final : public RequestingView {
public:
    void RefreshView(); // as the server knows it
    void OnDisable() override;
    void Replace(const EquipItem& by);                  // lets the player choose a place for this ball
    engine::RectTransform* JumpTo(int ballId);          // the ball's card; null when it isn't here
    bool IsBusy() const { return mode != Mode::Still; } // the player is choosing
    engine::Event<> modeChanged;                        // so IsBusy may have changed

private:
    enum class Mode {
        Still,   // a tap opens a ball's menu
        Swap,    // two taps let two balls swap places
        Replace, // a tap chooses the ball that makes room for `incoming`
    };
    struct Slot { // a place, and the object that is there now: a ball's card with its number
        engine::Handle<engine::Object> object;
        engine::Vec2 home; // where objects at this place lie
    };

    void OnCreate() override;
    void FindSlots();
    void SetMode(Mode newMode);
    void ShowMode();
    void Pick(int place); // to be swapped with the next one; -1: none
    void ShowSlots();
    static void PutHome(const Slot& slot); // at once
    void SendHome(int place);              // it glides there
    void Swap(int first, int second);
    void PutIncomingAt(int place);
    void Send(std::vector<std::string> balls); // a new order, to the server
    void OnSent();
    int PlaceOf(const engine::Object& object) const; // which must be that of a slot
    int PlaceAt(engine::Vec2 position) const;        // the nearest one
    EquipItemView& Card(int place) const;

    void OnTap(EquipItemBase& card);
    void OnDrag(engine::Object& object, const engine::CanvasTouch& touch);
    void OnDrop(engine::Object& object);

    // ---- the menu
    void OpenMenu(int place);
    void PutMenuBeside(const engine::Object& object);
    void OnSwap();
    void OnLock();
    void OnLocked();
    void OnDone() { SetMode(Mode::Still); }
    void OnClickAttribute();

    Part<> grid{this, "grid"}, modePanel{this, "mode"};
    Part<EquipItemView> changeBallItemView{this, "mode/ball"};
    Part<engine::Button> done{this, "mode/done", &LineUpView::OnDone};
    Part<LineUpMenu> menu{this, "menu"};
    Part<engine::Button> help{this, "help", &LineUpView::OnClickAttribute};
    Part<BubblePopupWindow> attrPopup{this, "attributes"};

    Mode mode = Mode::Still;
    std::vector<Slot> slots; // by place; empty until the first RefreshView
    // The uuids of the balls by place, as they are seen. There may be fewer than slots: OnTap and OnDrop,
    // where all changes begin, leave out the places behind them.
    std::vector<std::string> order;
    std::string incoming; // the uuid of the ball that replaces another
    int picked = -1;      // the place of the first of two balls to be swapped; -1: none
};

}
