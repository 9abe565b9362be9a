// A small bubble beside a control, such as a choice of emoji. Shown by UIManager::ShowBubblePopupWindow; any
// touch then closes it.
#pragma once
#include "engine/base/Event.h"
#include "game/ui/framework/View.h"

namespace game {

class BubblePopupWindow : public View {
public:
    engine::Event<> OnShow, OnClose; // when it begins to open or close
    bool showing = false;            // fully open

    void Show();
    void Close(std::function<void()> closeFinish = {});
    virtual bool TogglesOff() const { return false; } // asking for it again only closes it

private:
    friend class BubbleLayer;
    void GoHome();
    engine::Handle<engine::Object> home; // where it belongs while it isn't open
    engine::Vec3 place;                  // there
};

// Opens from a button that closes it again.
class MenuBubble final : public BubblePopupWindow {
    bool TogglesOff() const override { return true; }
};

// The place of the one that is open, above all windows.
class BubbleLayer final : public engine::Component {
public:
    bool keepsOpen = false; // the next touch that ends doesn't close it

    void Show(BubblePopupWindow& bubble, const std::function<void()>& place);
    void Close();
    bool IsOpen() const { return bool(current); }
    void OnLateUpdate() override;

private:
    void KeepOnScreen() const;

    engine::Handle<BubblePopupWindow> current;
};

}
