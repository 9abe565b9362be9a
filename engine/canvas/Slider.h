// A value between two ends, set by touch, or only shown: a bar.
#pragma once
#include "engine/canvas/Control.h"

namespace engine {

class Slider final : public Control {
public:
    Event<float> changed;
    float Value() const { return value; }
    // Clamped to its range. Raises `changed`, unless it has that value already.
    void Set(float newValue, bool raises = true);
    void SetRange(float newMin, float newMax); // raises `changed` if the value has to follow

    COMPONENT_FIELDS()
    void OnAwake() override;
    bool TakesPress() const override { return !readOnly; }
    bool TakesDrag(Vec2 way) const override { return !readOnly && std::abs(way.x) >= std::abs(way.y); }
    void OnPress(const CanvasTouch& touch) override;
    void OnDrag(const CanvasTouch& touch) override { Follow(touch); }

private:
    void Follow(const CanvasTouch& touch);
    void Show();

    float value = 0, min = 0, max = 1;
    bool wholeNumbers = false, readOnly = false;
    // Children of the track that they run along: one fills it up to the value, the other one stands there.
    Handle<RectTransform> fill, knob;
};

}
