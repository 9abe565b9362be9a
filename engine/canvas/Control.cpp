#include "engine/canvas/Control.h"

#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"

namespace engine {

DEFINE_FIELDS(Control, interactable, downSprite, disabledSprite, drop, presses, sound)

namespace {
constexpr float kPressSeconds = 0.08f;
constexpr float kPressedScale = 0.97f, kPressedLight = 0.8f, kHoverLight = 1.12f, kDisabledLight = 0.86f;

ControlLook Mix(const ControlLook& a, const ControlLook& b, float t) {
    return {Lerp(a.brightness, b.brightness, t), Lerp(a.tone, b.tone, t), Lerp(a.scale, b.scale, t),
            Lerp(a.contentDrop, b.contentDrop, t), Lerp(a.contentLight, b.contentLight, t)};
}
}

void Control::OnAttach() { RectTransform::Of(Owner()).control = this; }
void Control::OnDetach() { Owner().rect->control = nullptr; }

void Control::OnDisable() {
    pressed = hovered = false;
    swelling.Kill();
    swell = 0;
    ShowState(0);
}

void Control::SetInteractable(bool reacts) {
    if (reacts && interactable) return; // others may have changed the look of one that doesn't react
    interactable = reacts;
    pressed = pressed && reacts;
    ShowState(0);
}

void Control::OnPress(const CanvasTouch&) {
    pressed = interactable;
    ShowState(kPressSeconds);
}
void Control::OnRelease(const CanvasTouch&) {
    pressed = false;
    ShowState(kPressSeconds);
}
void Control::OnHover(bool over) {
    hovered = over;
    ShowState(kPressSeconds);
}

ControlLook Control::Look() const {
    constexpr float kWider = 0.07f, kLighter = 0.25f;
    ControlLook shown = look;
    shown.scale += kWider * swell;
    shown.brightness += kLighter * swell;
    return shown;
}

void Control::ClickSound() {
    if (clickSound)
        RunGuarded("click sound", clickSound);
    else if (playSound && !sound.empty())
        RunGuarded("click sound", [this] { playSound(sound); });
}

// It swells for a moment.
void Control::OnRefuse(const CanvasTouch&) {
    if (!interactable && tellsWhy) RunGuarded("why it rests", tellsWhy);
    constexpr float kSeconds = 0.35f;
    if (playSound) RunGuarded("felt sound", [] { playSound("toggle"); });
    swelling.Kill();
    swelling = Tween::Number(*this, 0, 1, kSeconds, [this](float part) {
                   swell = std::sin(part * std::numbers::pi_v<float>);
               }).SetRealTime();
}

void Control::ShowState(float seconds) {
    auto* image = dynamic_cast<Image*>(GetRect().graphic);
    std::string sprite = image ? image->SpriteName() : "";
    const bool isOurs = !sprite.empty() && (sprite == downSprite || sprite == disabledSprite);
    if (!isOurs) plainSprite = sprite; // changed by others
    sprite = plainSprite;

    ControlLook to;
    if (!interactable) {
        if (disabledSprite.empty())
            to.tone = 1;
        else
            sprite = disabledSprite;
        to.contentLight = kDisabledLight;
    } else if (pressed && presses) {
        to.scale = kPressedScale;
        to.contentDrop = drop;
        if (downSprite.empty())
            to.brightness = kPressedLight;
        else
            sprite = downSprite;
    } else if (hovered && presses) {
        to.brightness = kHoverLight;
    }
    if (image && !sprite.empty()) image->SetSprite(sprite);

    change.Kill();
    if (seconds <= 0)
        look = to;
    else
        change = Tween::Number(*this, 0, 1, seconds, [this, from = look, to](float part) {
                     look = Mix(from, to, part);
                 }).SetRealTime();
}

}
