// On or off. In a group, only one is on. Setting the current state raises nothing.
#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class ToggleGroup;

class Toggle final : public Control {
public:
    Toggle() { sound = "toggle"; }
    Event<bool> changed;
    std::function<bool()> allows; // asked before a click changes it
    bool IsOn() const { return on; }
    void Set(bool newState, bool raises = true);
    void Click();

    COMPONENT_FIELDS()
    void OnAwake() override;
    void OnClick(const CanvasTouch&) override { Click(); }

private:
    void Show();

    bool on = false;
    std::string onStyle, offStyle;
    Handle<Object> whenOn, whenOff; // seen only in that state
    Handle<ToggleGroup> group;      // without one named, the nearest above
};

// At most one of its toggles is on. A click can't switch off the last one unless `canBeOff`.
class ToggleGroup final : public Component {
public:
    COMPONENT_FIELDS()
    bool canBeOff = false;

private:
    friend class Toggle;
    Handle<Toggle> current;
};

}
