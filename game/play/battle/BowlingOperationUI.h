// The throw as a gesture. A finger that pulls back below the area's upper line draws a stick, and lets go to
// throw. One that comes down above the ball, or goes sideways from beside it, slides the ball. It computes no
// throw: whoever aims gets ratios and events.
#pragma once
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/render/LineRenderer.h"
#include "game/core/input/TouchHandler.h"
#include "game/core/util/UVCoordsOffset.h"
#include "game/ui/framework/View.h"

namespace game {

class RegularBowlingScene;

class BowlingOperationUI final : public View {
public:
    static BowlingOperationUI* Current(); // that of the running play, or null
    // In pixels, that of an upright screen: the same movement throws the same in a wide window.
    static float HandWidth();

    struct Listener {
        std::function<void()> onTouch;
        std::function<void(float pixels)> onHorizonSlice; // from where the finger came down
        // How far the stick is drawn, as shares of HandWidth and of the area's height: to the right, and down
        // without a limit.
        std::function<void(engine::Vec2 ratio)> onDrag;
        std::function<void(bool isCanceled)> onRelease;
        std::function<void()> onTap; // let go without a pull: nothing is thrown
    };
    void SetupParameter(Listener newListener);
    void SetupOnTouch(std::function<void()> onTouch); // a touch does nothing else
    void Enable();
    void Disable(); // hides it too

    void Hide(); // and lets go of the finger
    bool showing() const { return dragging; }

    void ShowDrawn(engine::Vec2 ratio); // as `onDrag` tells it, without a finger

    // ---- for lessons
    bool sliceOnly = false; // the ball slides, the stick can't be drawn
    void EnableHold(std::function<void(engine::Vec2 ratio)> onDrag);
    void DisableHold(); // the stick stays where it is; any release counts, that of a tap as cancelled
    void SetTouchPos(engine::Vec2 pixels); // as if the finger were there
    bool HasMoved() const;                 // the finger, further than a hand that rests trembles
    void ErrorRelease();                   // after Disable: the stick shakes its head where it was let go
    void ShowPointer();                    // around the ball, until the stick is drawn again or has gone
    void HidePointer();
    void SetPointerAngle(float degrees);  // to the left of straight ahead
    void ShowTip(const std::string& tip); // floats up and away

    void OnCreate() override;
    void OnUpdate() override;

private:
    using Touch = DeviceTouchHandler;
    void OnTouchStart(Touch& touch);
    void Take(Touch& touch);
    void OnTouchHold(Touch& touch);
    void OnTouchEnd(Touch& touch);
    void BeginDrag(engine::Vec2 finger);
    bool IsPulled(const Touch& finger) const;
    engine::Vec2 PlaceAtBall(engine::Object& object) const;
    void ShowLine(RegularBowlingScene& lane, engine::Vec2 fromCentre, float power);
    void ShowPower(float power);

    float Pixels(float units) const;  // of the canvas
    float AreaHeight() const;         // in pixels, as all that follows
    engine::Vec2 StickCentre() const; // on the area's upper line
    bool IsInArea(engine::Vec2 finger) const { return finger.y < AreaHeight(); }
    static bool OnlySlides();
    bool ComesDown(const Touch& finger) const;
    bool Pulls(const Touch& finger) const;
    void Decide(const Touch& finger, float after); // canvas units of its way
    std::optional<engine::Vec2> BallOnScreen(float above) const;
    float BallTop() const;
    bool ReachesBall(const Touch& finger) const; // it began on it, beside it or above

    Touch touch;
    Listener listener;
    bool enabled = false, touchOnly = false, holdDisabled = false;
    bool holding = false, dragging = false;
    bool places = false; // the finger slides the ball until it goes down
    bool grabs = false;  // it lies as low as the ball, and may still do so
    double dragTime = 0; // when the pull began, or the finger last slid the ball
    engine::Vec2 dragStart;
    float furthest = 0;          // from there, while below it
    std::optional<double> early; // when a finger came down that nothing was ready for yet

    Part<> pull{this, "pull"}; // all that is seen of a pull
    Part<engine::RectTransform> stick{this, "stick"};
    Part<engine::CanvasGroup> stickLook{this, "stick"};
    Part<engine::LineRenderer> line{this, "line"};
    Part<UVCoordsOffset> lineFlow{this, "line"};
    Part<> gauge{this, "gauge"}; // around the ball
    Part<engine::Image> powerMax{this, "powerMax"}, powerNow{this, "powerNow"};
    Part<engine::RectTransform> number{this, "number"}; // beside the gauge, where no finger hides it
    Part<engine::Text> powerText{this, "powerText"};
    Part<> fullPower{this, "fullPower"};
    Part<> pointer{this, "pointer"};
    Part<engine::Text> opTip{this, "tip"};
    engine::Vec2 tipHome;
};

}
