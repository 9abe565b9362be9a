// The six balls that are taken along, in their order: dragged or tapped to swap places, and replaced by
// others.
#pragma once
#include "engine/animation/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/TouchTarget.h"
#include "game/equipment/EquipPageView.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

// What can be done with one of them.
class LineUpMenu final : public BubblePopupWindow {
public:
    Part<engine::Button> view{this, "view"}, swap{this, "swap"}, lock{this, "lock"}, fuse{this, "fuse"};
    Part<engine::Text> viewTxt{this, "view"}, lockTxt{this, "lock"};
};

class LineUpView final : public EquipPageView {
public:
    void RefreshView() override; // as the server knows it
    void OnDisable() override;
    void Replace(const EquipItem& by); // by a ball that isn't among them; the player says which
    engine::RectTransform* JumpTo(int ballId) override;
    bool IsBusy() const { return mode != Mode::Still; }
    engine::Event<> modeChanged;

private:
    enum class Mode { Still, Swap, Replace };
    struct Slot {
        engine::Handle<engine::Object> object;
        engine::Vec2 home;
    };

    void OnCreate() override;
    void FindSlots();
    void SetMode(Mode newMode);
    void Pick(int place); // to be swapped with the next one; -1: none
    void ShowSlots();
    static void PutHome(const Slot& slot);
    void SendHome(int place);
    void Swap(int first, int second);
    void Send(std::vector<std::string> balls);
    void OnSent();
    int PlaceOf(const engine::Object& slot) const;
    int PlaceAt(engine::Vec2 position) const;
    EquipItemView& Card(int place) const;

    void OnTap(EquipItemBase& card);
    void OnDrag(engine::Object& slot, const engine::CanvasTouch& touch);
    void OnDrop(engine::Object& slot);

    // ---- what can be done with the ball that was tapped
    const EquipItem* Chosen() const;
    void OpenMenu(int place);
    void PutBeside(const engine::Object& slot);
    void OnView();
    void OnSwap();
    void OnLock();
    void OnLocked();
    void OnFuse();
    void OnDone() { SetMode(Mode::Still); }
    void OnClickAttribute();

    Part<> grid{this, "grid"}, modePanel{this, "mode"};
    Part<EquipItemView> changeBallItemView{this, "mode/ball"};
    Part<engine::Button> done{this, "mode/done", &LineUpView::OnDone};
    Part<LineUpMenu> menu{this, "menu"};
    Part<engine::Button> help{this, "help", &LineUpView::OnClickAttribute};
    Part<BubblePopupWindow> attrPopup{this, "attributes"};

    Mode mode = Mode::Still;
    std::vector<Slot> slots;        // by place: the objects change theirs
    std::vector<std::string> order; // of uuids, as it is seen
    std::string chosen;             // the ball whose menu was opened
    std::string incoming;           // that replaces another
    int picked = -1;                // the first of two to be swapped
};

}
