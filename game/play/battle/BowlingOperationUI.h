// The throw as a gesture. In the lower part of the screen, the area, a finger that pulls down draws a stick,
// and throws by letting go. A finger that comes down above the ball, or goes sideways from beside it, slides
// the ball. This class computes no throw: the state of the play that aims (LocalPrepareThrowState) listens to
// it.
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
    void SetupOnTouch(std::function<void()> onTouch); // touches are only told, and do nothing else
    void Enable();
    void Disable(); // hides the stick, too

    void Hide(); // the stick; what the finger does until it has gone counts no more
    bool showing() const { return use == Use::Draws; } // the player draws the stick

    void ShowDrawn(engine::Vec2 ratio); // shows the stick without a finger; `ratio` as for `onDrag`

    // ---- for lessons
    bool sliceOnly = false; // the ball can be slid, but the stick can't be drawn
    void EnableHold(std::function<void(engine::Vec2 ratio)> onDrag);
    void DisableHold(); // the stick stays where it is; any release counts, that of a tap as cancelled
    void SetTouchPos(engine::Vec2 pixels); // shows the stick as if the finger were there, and tells `onDrag`
    bool HasMoved() const;                 // the finger has gone further than a resting hand trembles
    void ErrorRelease();                   // after Disable: the stick shakes its head where it was let go
    void ShowPointer();                    // around the ball, until the stick is drawn again or has gone
    void HidePointer();
    void SetPointerAngle(float degrees);  // to the left of straight ahead
    void ShowTip(const std::string& tip); // floats up and away

    void OnCreate() override;
    void OnUpdate() override;

private:
    using Touch = DeviceTouchHandler;

    // ---- the finger
    void OnTouchStart(Touch& finger);
    void OnTouchHold(Touch& finger);
    void OnTouchEnd(Touch& finger);
    void Take(Touch& finger);      // from now on, it slides or draws
    void TakeEarly(Touch& finger); // one that came down before anything was ready for it
    void Decide(const Touch& finger, float units);
    void FollowSlide(const Touch& finger);
    void FollowPull(const Touch& finger);
    void BeginPull(engine::Vec2 finger);

    // ---- what its way means
    bool GoesDown(const Touch& finger) const;
    bool BeginsPull(const Touch& finger) const;
    bool IsThrow(const Touch& finger) const;
    static bool OnlySlides();

    // ---- places, in pixels
    float Pixels(float units) const;  // of the canvas
    float AreaHeight() const;         // its upper line, from the bottom of the screen
    engine::Vec2 StickCentre() const; // where the stick begins, on that line
    bool IsInArea(engine::Vec2 finger) const { return finger.y < AreaHeight(); }
    std::optional<engine::Vec2> BallOnScreen(float radiiAbove) const; // so far above the ball's middle
    float BallTop() const;
    bool ReachesBall(const Touch& finger) const; // it began on the ball, beside it or above

    // ---- what is seen
    engine::Vec2 PlaceAtBall(engine::Object& object) const; // tells where that is, in pixels
    void ShowLine(RegularBowlingScene& lane, engine::Vec2 fromCentre, float power);
    void ShowPower(float power);

    Touch touch;
    Listener listener;
    bool enabled = false;
    enum class Mode {
        Throws,
        OnlyTells, // that there are touches: after SetupOnTouch
        HoldsStick // where it is: after DisableHold
    };
    Mode mode = Mode::Throws;

    enum class Use { None, Slides, Draws }; // the finger slides the ball, or draws the stick
    Use use = Use::None;
    // What the finger seems to want. Where it comes down decides, or its first way if that is beside the
    // ball.
    enum class Wish {
        Pull,
        Slide, // until it goes down steeply
        Open   // taken for a pull, but a way to the side makes it a slide
    };
    Wish wish = Wish::Pull;
    engine::Vec2 dragStart;      // where the pull began, or the finger last slid the ball, in pixels
    double dragTime = 0;         // when that was
    float furthest = 0;          // pixels that the pull has been away from its start, while below it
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
