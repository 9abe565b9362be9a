#include "engine/canvas/Toggle.h"

#include "engine/scene/Layout.h"

namespace engine {

REGISTER_COMPONENT(ToggleGroup)
REGISTER_COMPONENT(Toggle)
DEFINE_DERIVED_FIELDS(Toggle, Control, on, onStyle, offStyle, whenOn, group)

void Toggle::OnAwake() {
    if (!group) group = Owner().GetInParents<ToggleGroup>();
    if (on && group) {
        if (group->current)
            on = false; // another one was first
        else
            group->current = *this;
    }
    Show();
    Control::OnAwake();
}

void Toggle::Click() {
    const bool mustStayOn = on && group;
    if (!IsInteractable() || mustStayOn) return;
    if (allows && !allows()) return;
    PlayClickSound();
    Set(!on);
}

void Toggle::Set(bool newState, bool raises) {
    if (on == newState) return;
    on = newState;
    Show();
    const Handle<Toggle> self(*this); // who hears that the other one is off now may destroy this one
    if (group) {
        const Handle<Toggle> former = group->current;
        if (on)
            group->current = self;
        else if (former == self)
            group->current.Reset();
        if (on && former && former != self) former->Set(false, raises);
    }
    if (self && raises) changed.Raise(on);
}

void Toggle::Show() {
    const std::string& style = on ? onStyle : offStyle;
    if (!style.empty()) ApplyStyle(Owner(), style);
    if (whenOn) whenOn->SetActive(on);
}

}
