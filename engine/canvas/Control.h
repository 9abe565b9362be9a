// The base of all that can be pressed: buttons, toggles, sliders and input fields. It shows whether the mouse
// is over it, whether it is pressed, and whether it rests, that is, doesn't react. Its own graphic changes
// then, and with it all that lies below its object.
#pragma once
#include "engine/canvas/TouchTarget.h"
#include "engine/tween/Tween.h"

namespace engine {

// What a control's state adds to the look of its objects. CanvasDrawing draws them so.
struct ControlLook {
    float brightness = 1;   // 0 is black
    float tone = 0;         // 1 is grey
    float scale = 1;        // around its middle
    float contentDrop = 0;  // how far the children move down, in canvas units
    float contentLight = 1; // the children's brightness, on top of the control's
};

class Control : public TouchTarget {
public:
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool reacts); // false: it rests
    std::function<void()> onRefused;   // called by a tap while it rests; mostly tells the player why it does

    ControlLook Look() const;

    // The sound of a click comes before the listeners are called. The game sets `playSound`, which plays
    // `sound` by its name. A control with a `clickSound` calls that instead.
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
    void PlayClickSound();

private:
    enum class State { Plain, Hovered, Pressed, Resting };
    State ShownState() const;
    void ShowState(float seconds); // the look gets there in that time
    void ShowSpriteOfState();
    const std::string& SpriteOfState() const;
    ControlLook LookOfState() const;

    // ---- settings
    // Pictures for these states, in place of one that was set by its name. Empty: only the colour changes.
    std::string downSprite, disabledSprite;
    float drop = 8;      // how far the children move down while it is pressed
    bool presses = true; // whether it shows that it is pressed, or under the mouse

    // ---- the state, and how it is shown
    bool interactable = true, isPressed = false, isHovered = false;
    std::string plainSprite; // the picture in all other states
    ControlLook look;        // of the state, or on the way there
    Tween change;            // moves `look`
    float swell = 0;         // after a tap while it rests: to 1 and back, so that the tap is seen to be felt
    Tween swelling;          // moves `swell`
};

}
