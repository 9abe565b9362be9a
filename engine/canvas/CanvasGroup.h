// Settings for an object and all below it.
#pragma once
#include "engine/canvas/RectTransform.h"

namespace engine {

class CanvasGroup final : public Component {
public:
    static CanvasGroup& Of(Object& object); // adds one where there is none

    COMPONENT_FIELDS()
    float alpha = 1;
    float light = 1;           // 0 is black
    float tone = 0;            // 1 is grey
    bool interactable = true;  // controls react
    bool blocksTouches = true; // else touches go to what lies behind

    void OnAttach() override { RectTransform::Of(Owner()).group = this; }
    void OnDetach() override { Owner().rect->group = nullptr; }
};

// What lies below shows, and takes touches, only inside the rectangle, or inside the graphic's shape.
class Mask final : public Component {
public:
    COMPONENT_FIELDS()
    bool shaped = false;
    bool showsGraphic = true;

    void OnAttach() override { RectTransform::Of(Owner()).mask = this; }
    void OnDetach() override { Owner().rect->mask = nullptr; }
};

}
