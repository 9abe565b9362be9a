// The base of all that reacts to touches: buttons, toggles, sliders, input fields. It shows its state on its
// own graphic and on all that lies below.
#pragma once
#include "engine/canvas/TouchTarget.h"
#include "engine/tween/Tween.h"

namespace engine {

// How a control's state changes its look, in addition to the settings of its objects.
struct ControlLook {
    float brightness = 1, tone = 0;
    float scale = 1;
    float contentDrop = 0;  // how far the children move down, in canvas units
    float contentLight = 1; // their brightness relative to the control's
};

class Control : public TouchTarget {
public:
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool reacts);
    std::function<void()> tellsWhy; // when it is touched while it rests
    ControlLook Look() const;

    // The sound of a click, played before the listeners are called. The game sets `playSound`; `clickSound`
    // replaces both.
    std::string sound;
    static inline void (*playSound)(std::string_view name) = nullptr;
    std::function<void()> clickSound;

    COMPONENT_FIELDS()
    void OnAttach() override;
    void OnDetach() override;
    void OnAwake() override { ShowState(0); }
    void OnDisable() override;
    void OnPress(const CanvasTouch& touch) override;
    void OnRelease(const CanvasTouch& touch) override;
    void OnHover(bool over) override;
    bool Reacts() const override { return interactable; }
    void OnRefuse(const CanvasTouch&) override;

protected:
    RectTransform& GetRect() const { return *Owner().rect; }
    void ClickSound();
    void ShowState(float seconds);

private:
    std::string plainSprite, downSprite, disabledSprite; // the last two replace the change of colour
    float drop = 8;                                      // how far the content moves down while pressed
    bool presses = true;                                 // shows being pressed and hovered
    bool interactable = true, pressed = false, hovered = false;
    ControlLook look; // of its state
    float swell = 0;  // on top of it, to 1 and back: whatever the mouse does, a tap is seen to be felt
    Tween change, swelling;
};

}
