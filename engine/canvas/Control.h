// What reacts to touches: buttons, toggles, sliders, input fields. It shows its state on its own graphic and
// on all that lies below.
#pragma once
#include "engine/canvas/TouchTarget.h"
#include "engine/tween/Tween.h"

namespace engine {

// How a control is drawn just now, on top of what its objects say.
struct ControlLook {
    float brightness = 1, tone = 0;
    float scale = 1;
    float contentDrop = 0;  // of the children, in canvas units
    float contentLight = 1; // their brightness beside the control's
};

class Control : public TouchTarget {
public:
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool reacts);
    const ControlLook& Look() const { return look; }

    // What is heard at every click, before its listeners: the game plays sounds by name. `clickSound` is
    // called instead where there is one.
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

protected:
    RectTransform& GetRect() const { return *Owner().rect; }
    void ClickSound();
    void ShowState(float seconds);

private:
    std::string plainSprite, downSprite, disabledSprite; // the last two stand in for a change of colour
    float drop = 8;                                      // of the content while pressed
    bool presses = true;                                 // shows being pressed and hovered
    bool interactable = true, pressed = false, hovered = false;
    ControlLook look;
    Tween change;
};

}
