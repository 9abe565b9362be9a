// A control that is on or off, such as a switch or a tab. In a group, at most one is on.
#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class ToggleGroup;

class Toggle final : public Control {
public:
    Toggle() { sound = "toggle"; }
    Event<bool> changed;
    std::function<bool()> allows; // if set, it is asked before a click changes the toggle
    bool IsOn() const { return on; }
    // Raises `changed`, also that of the one that goes off for it, unless it is in that state already.
    void Set(bool newState, bool raises = true);
    void Click(); // as if the player had clicked

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnClick(const CanvasTouch&) override { Click(); }

private:
    void Show();

    bool on = false;
    std::string onStyle, offStyle; // of the theme; applied to its object
    Handle<Object> whenOn;         // seen only in that state
    Handle<ToggleGroup> group;     // the nearest one above, unless the layout names another
};

// A click can't switch off the one that is on.
class ToggleGroup final : public Component {
    friend class Toggle;
    Handle<Toggle> current; // the one that is on
};

}
