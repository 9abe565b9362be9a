// Settings that hold for an object of the canvas and all below it.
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
    bool interactable = true;  // else controls there don't react
    bool blocksTouches = true; // else touches go to what lies behind

    void OnAttach() override { RectTransform::Of(Owner()).group = this; }
    void OnDetach() override { Owner().rect->group = nullptr; }
};

// What lies below the object is seen, and takes touches, only inside the object's rectangle.
class Mask final : public Component {
public:
    COMPONENT_FIELDS()
    bool shaped = false;      // seen only where the object's graphic covers, such as in a round picture
    bool showsGraphic = true; // else the graphic only serves as the shape

    void OnAttach() override { RectTransform::Of(Owner()).mask = this; }
    void OnDetach() override { Owner().rect->mask = nullptr; }
};

}
