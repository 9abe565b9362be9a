// The base of all that is drawn on a canvas, such as images and texts. An object has one at most.
#pragma once
#include "engine/canvas/RectTransform.h"

namespace engine {

class Painter;

class Graphic : public Component {
public:
    Color color;
    float tone = 0;        // 1 is grey
    bool touchable = true; // touches end here instead of going to what lies behind

    RectTransform& GetRect() const { return *Owner().rect; }
    void SetAlpha(float alpha) { color.a = alpha; }
    virtual void Draw(Painter& painter) = 0;                   // in the object's own units
    virtual Rect DrawnArea() { return GetRect().LocalRect(); } // at least what Draw covers
    // The width (axis 0) or height (1) that suits what it shows, for layout groups and `fit`.
    virtual float Preferred(int axis) { return Along(GetRect().Size(), axis); }

    COMPONENT_FIELDS()
    void OnAttach() override;
    void OnDetach() override;
    void OnEnable() override;
    void OnDisable() override;
};

}
