#include "engine/canvas/Slider.h"

namespace engine {

REGISTER_COMPONENT(Slider)
DEFINE_DERIVED_FIELDS(Slider, Control, min, max, value, wholeNumbers, readOnly, fill, knob)

void Slider::OnAwake() {
    Set(value, false); // into the range of the layout
    Show();
    Control::OnAwake();
}

void Slider::Set(float newValue, bool raises) {
    if (std::isnan(newValue)) return; // it would stay for ever, as it equals nothing
    if (wholeNumbers) newValue = std::round(newValue);
    newValue = std::clamp(newValue, min, std::max(min, max));
    if (newValue == value) return;
    value = newValue;
    Show();
    if (raises) changed.Raise(value);
}

void Slider::SetRange(float newMin, float newMax) {
    min = newMin;
    max = newMax;
    Set(value);
    Show();
}

void Slider::Show() {
    const float part = max > min ? Clamp01((value - min) / (max - min)) : 0;
    constexpr float kLeast = 1e-4f; // anchors that are equal would give the fill a size of its own
    if (fill) fill->SetAnchors({0, fill->AnchorMin().y}, {std::max(part, kLeast), fill->AnchorMax().y});
    if (knob) knob->SetAnchors({part, knob->AnchorMin().y}, {part, knob->AnchorMax().y});
}

void Slider::OnPress(const CanvasTouch& touch) {
    Control::OnPress(touch);
    Follow(touch);
}

void Slider::Follow(const CanvasTouch& touch) {
    const RectTransform* moving = knob ? knob.Get() : fill.Get();
    const RectTransform* track = moving ? moving->Parent() : &GetRect();
    if (!IsInteractable() || !track || track->Size().x <= 0) return;
    const float along = track->Owner().ToLocal(touch.place).x - track->LocalRect().x;
    Set(Lerp(min, max, Clamp01(along / track->Size().x)));
}

}
