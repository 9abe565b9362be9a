#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class Button final : public Control {
public:
    Button() { sound = "click"; }
    Event<> clicked;
    void Click(); // as if the player had, for guides and test runs

    void OnClick(const CanvasTouch&) override { Click(); }
};

}
