// The guide as it is seen, above all windows: everything but one control darkened, and a bubble beside it.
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
    static GuideOverlay* Current();

    void Light(engine::RectTransform& newTarget, bool transparent);
    void BlockTarget() { centre->touchable = true; }
    bool IsLighting() const { return isLighting; } // also while a popup covers it
    bool IsSeen() const { return masks->IsActive(); }
    bool IsSpeaking() const { return bubble->IsActive(); }
    void Say(EFrameType type, engine::RectTransform& pointedAt, std::function<std::string()> text);
    engine::Object& Copy(engine::RectTransform& control);
    void End();
    void Hide(); // ends it, unless a popup covers it: then it comes back after that

    void OnCreate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

private:
    bool IsInFront(const engine::RectTransform& shown) const; // no popup lies above its window
    engine::Rect Place(const engine::RectTransform& shown) const;
    void Surround(const engine::Rect& hole);
    void PlaceBubble(const engine::Rect& target);
    std::vector<engine::Rect> Prices() const; // that aren't what the guide speaks of
    void GiveUp();
    void OnClickMask(const engine::CanvasTouch&);
    void OnClickWords(const engine::CanvasTouch&);
    void OnClicking(const engine::TouchTarget& clicked);
    bool IsInReach() const; // a touch on the target does something, as far as one can tell now

    engine::Handle<engine::RectTransform> target, speaksOf;
    EFrameType frame{};
    bool isLighting = false, isTransparent = false;
    bool hasCome = false; // the window that it points into
    bool isNew = false;   // what it says
    float lit = 0;        // seconds since the spotlight came
    float outOfReach = 0; // seconds for which its target couldn't be touched
    Part<> masks{this, "masks"};
    Part<engine::Image> centre{this, "centre"};
    Part<> look{this, "look"}, bubble{this, "saying"}, arrow{this, "arrow"}, speech{this, "speech"};
    Part<engine::Text> words{this, "words"};
};

}
