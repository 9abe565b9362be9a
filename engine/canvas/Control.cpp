#include "engine/canvas/Control.h"

#include "engine/canvas/Image.h"

namespace engine {

DEFINE_FIELDS(Control, interactable, downSprite, disabledSprite, drop, presses, sound)

namespace {
constexpr float kPressSeconds = 0.08f;
constexpr std::string_view kFeltSound = "toggle"; // of a tap that does nothing

ControlLook Mix(const ControlLook& a, const ControlLook& b, float t) {
    return {Lerp(a.brightness, b.brightness, t), Lerp(a.tone, b.tone, t), Lerp(a.scale, b.scale, t),
            Lerp(a.contentDrop, b.contentDrop, t), Lerp(a.contentLight, b.contentLight, t)};
}
}

void Control::OnAttach() { RectTransform::Of(Owner()).control = this; }
void Control::OnDetach() { Owner().rect->control = nullptr; }

// ---- what changes its state

void Control::OnDisable() {
    isPressed = false;
    isHovered = false;
    swelling.Kill();
    swell = 0;
    ShowState(0);
}

void Control::SetInteractable(bool reacts) {
    if (reacts && interactable) return;
    // One that rests shows it again even if it rested before: others may have changed its picture since then.
    interactable = reacts;
    if (!reacts) isPressed = false;
    ShowState(0);
}

void Control::OnPress(const CanvasTouch&) {
    isPressed = interactable;
    ShowState(kPressSeconds);
}
void Control::OnRelease(const CanvasTouch&) {
    isPressed = false;
    ShowState(kPressSeconds);
}
void Control::OnHover(bool over) {
    isHovered = over;
    ShowState(kPressSeconds);
}

// ---- what a tap brings

void Control::PlayClickSound() {
    if (clickSound)
        RunGuarded("click sound", clickSound);
    else if (playSound && !sound.empty())
        RunGuarded("click sound", [this] { playSound(sound); });
}

// It swells for a moment, also when it reacts itself but lies in a group that doesn't.
void Control::OnRefuse(const CanvasTouch&) {
    constexpr float kSeconds = 0.35f;
    if (!interactable && onRefused) RunGuarded("why it rests", onRefused);
    if (playSound) RunGuarded("felt sound", [] { playSound(kFeltSound); });
    swelling.Kill();
    swelling = Tween::Number(*this, 0, 1, kSeconds, [this](float part) {
                   swell = std::sin(part * std::numbers::pi_v<float>);
               }).SetRealTime();
}

// ---- how it looks

ControlLook Control::Look() const {
    constexpr float kWider = 0.07f, kLighter = 0.25f;
    ControlLook shown = look;
    shown.scale += kWider * swell;
    shown.brightness += kLighter * swell;
    return shown;
}

void Control::ShowState(float seconds) {
    ShowSpriteOfState();
    change.Kill();
    const ControlLook wanted = LookOfState();
    if (seconds <= 0) {
        look = wanted;
        return;
    }
    change = Tween::Number(*this, 0, 1, seconds, [this, from = look, wanted](float part) {
                 look = Mix(from, wanted, part);
             }).SetRealTime();
}

Control::State Control::ShownState() const {
    if (!interactable) return State::Resting;
    if (isPressed && presses) return State::Pressed;
    return isHovered && presses ? State::Hovered : State::Plain;
}

ControlLook Control::LookOfState() const {
    constexpr float kPressedScale = 0.97f, kPressedLight = 0.8f, kHoverLight = 1.12f, kDisabledLight = 0.86f;
    switch (ShownState()) {
    case State::Resting:
        return {.tone = disabledSprite.empty() ? 1.f : 0.f, .contentLight = kDisabledLight};
    case State::Pressed:
        return {.brightness = downSprite.empty() ? kPressedLight : 1.f,
                .scale = kPressedScale,
                .contentDrop = drop};
    case State::Hovered:
        return {.brightness = kHoverLight};
    case State::Plain:
        break;
    }
    return {};
}

void Control::ShowSpriteOfState() {
    auto* image = dynamic_cast<Image*>(GetRect().graphic);
    if (!image) return;
    const std::string shown = image->SpriteName();
    const bool isOfState = !shown.empty() && (shown == downSprite || shown == disabledSprite);
    if (!isOfState) plainSprite = shown; // others may have given it a new one
    const std::string& sprite = SpriteOfState();
    if (!sprite.empty()) image->SetSprite(sprite);
}

const std::string& Control::SpriteOfState() const {
    const State state = ShownState();
    if (state == State::Resting && !disabledSprite.empty()) return disabledSprite;
    if (state == State::Pressed && !downSprite.empty()) return downSprite;
    return plainSprite;
}

}
