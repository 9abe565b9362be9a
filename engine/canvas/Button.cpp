#include "engine/canvas/Button.h"

namespace engine {

REGISTER_COMPONENT(Button)

void Button::Click() {
    if (!IsInteractable()) return;
    PlayClickSound();
    clicked.Raise();
}

void Button::OnPress(const CanvasTouch& touch) {
    Control::OnPress(touch);
    pressed.Raise();
}

void Button::OnRelease(const CanvasTouch& touch) {
    Control::OnRelease(touch);
    released.Raise();
}

}
