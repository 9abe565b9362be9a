// A control that does something when it is clicked: whoever wants that listens to `clicked`.
#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class Button final : public Control {
public:
    Button() { sound = "click"; }
    Event<> clicked;
    Event<> pressed, released; // by a finger; a click comes between them
    void Click();              // as if the player had clicked, for guides and test runs

    void OnClick(const CanvasTouch&) override { Click(); }
    void OnPress(const CanvasTouch& touch) override;
    void OnRelease(const CanvasTouch& touch) override;
};

}
