// A small bubble beside a control, such as a choice of emoji. Shown by UIManager::ShowBubblePopupWindow; any
// touch then closes it.
#pragma once
#include "engine/base/Event.h"
#include "game/ui/framework/View.h"

namespace game {

class BubblePopupWindow : public View {
public:
    engine::Event<> OnShow, OnClose; // when it begins to open or close
    bool showing = false;            // fully open; only read it

    void Show(); // if it is closing, that ends without its closeFinish
    void Close(std::function<void()> closeFinish = {});
    virtual bool TogglesOff() const { return false; } // asked for again while it is open, it only closes

private:
    friend class BubbleLayer;
    void GoHome();
    // Its parent in the layout, and its anchored position and depth there. Open, it lies in the BubbleLayer.
    engine::Handle<engine::Object> home;
    engine::Vec3 placeAtHome;
};

// A menu that opens from a button, which also closes it again.
class MenuBubble final : public BubblePopupWindow {
    bool TogglesOff() const override { return true; }
};

// Holds the bubble that is open, above all windows. There is one at a time.
class BubbleLayer final : public engine::Component {
public:
    // `place` may move the bubble to what was touched. It lies in its window then.
    void Show(BubblePopupWindow& bubble, const std::function<void()>& place);
    void Close();
    void KeepOpen() { keepsOpen = true; } // the next touch that ends doesn't close the bubble
    bool IsOpen() const { return bool(current); }
    void OnLateUpdate() override;

private:
    void CloseAfterTouch();
    void FollowControl() const;

    engine::Handle<BubblePopupWindow> current;
    bool keepsOpen = false;
};

}
