// The guide as it is seen, above all windows: all but one control darkened, and a bubble in which the host
// speaks. It goes when the player touches the control, or can't.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "game/ui/framework/View.h"
#include "game/ui/guide/Guide.h"

namespace game {

class GuideOverlay final : public View {
public:
    static constexpr int kUpdateOrder = 100; // after whatever moves its target
    static GuideOverlay* Current();          // null without an interface

    void Light(engine::RectTransform& newTarget, bool transparent); // transparent: nothing gets dark
    void BlockTarget() { centre->touchable = true; }
    void Say(EFrameType type, engine::RectTransform& pointedAt, std::function<std::string()> text);
    engine::Object& Copy(engine::RectTransform& control); // see GuideManager::CopyTransform
    void End();
    void Hide(); // ends it, unless a popup covers it: then it comes back after that

    bool IsLighting() const { return isLighting; } // also while a popup covers it
    bool IsSeen() const { return masks->IsActive(); }
    bool IsSpeaking() const { return bubble->IsActive(); }

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

private:
    // ---- touches
    void OnClickMask(const engine::CanvasTouch&);
    void OnClickWords(const engine::CanvasTouch&);
    void OnClicking(const engine::TouchTarget& clicked);
    bool IsInReach() const; // a touch on the target does something, as far as one can tell now
    void GiveUp();

    // ---- what is drawn
    bool IsInFront(const engine::RectTransform& shown) const; // no popup lies above its window
    engine::Rect PlaceOf(const engine::RectTransform& shown) const;
    void ShowSpotlight();
    void Surround(const engine::Rect& hole);
    void ShowBubble();
    void PlaceArrow(const engine::Rect& control, bool isAbove);
    // In the window in front, without what the guide speaks of: both are there while the bubble is shown.
    std::vector<engine::Rect> Prices() const;

    engine::Handle<engine::RectTransform> target;   // of the spotlight
    engine::Handle<engine::RectTransform> speaksOf; // of the bubble
    EFrameType frame{};
    bool isLighting = false, isTransparent = false;
    bool isWindowThere = false;  // the one that it points into has come in
    bool isTextNew = false;      // its size isn't known yet
    float secondsLit = 0;        // since the spotlight came
    float secondsOutOfReach = 0; // for which its target couldn't be touched
    Part<> masks{this, "masks"};
    Part<engine::Image> centre{this, "centre"};
    Part<> look{this, "look"}, bubble{this, "saying"}, arrow{this, "arrow"}, speech{this, "speech"};
    Part<engine::Text> words{this, "words"};
};

}
