// The throw as a gesture. In the lower part of the screen, the area, a finger that pulls down draws a stick
// (ThrowStick), and throws by letting go. A finger that comes down above the ball, or goes sideways from
// beside it, slides the ball. LocalPrepareThrowState listens, and computes the throw.
//
// A touch comes down (Take), shows by its way whether it slides or draws (Decide), is followed, and ends.
#pragma once
#include "game/core/input/TouchHandler.h"
#include "game/play/battle/ThrowStick.h"

namespace game {

class BowlingOperationUI final : public ThrowStick {
public:
    static BowlingOperationUI* Current(); // that of the running play, or null

    struct Listener {
        std::function<void()> onTouch;
        std::function<void(float pixels)> onHorizonSlice; // from where the finger came down
        std::function<void(engine::Vec2 ratio)> onDrag;   // how far the stick is drawn, as for ShowDrawn
        std::function<void(bool isCanceled)> onRelease;   // cancelled only after DisableHold
        std::function<void()> onTap;                      // let go without a pull: nothing is thrown
    };
    void SetupParameter(Listener newListener);
    void SetupOnTouch(std::function<void()> onTouch); // touches are only told, and do nothing else
    void Enable() { enabled = true; }
    void Disable(); // hides the stick, too

    void Hide() override; // the stick; what the finger does until it has gone counts no more
    bool showing() const { return use == Use::Draws; } // the player draws the stick

    // ---- for lessons
    bool isLesson = false;  // a finger on the ball wants the stick, or to slide if `sliceOnly`
    bool sliceOnly = false; // the stick can't be drawn
    // The stick stays where it is. Any release counts, that of a tap as cancelled.
    void DisableHold() { mode = Mode::HoldsStick; }
    void EnableHold() { mode = Mode::Throws; } // it follows the finger again
    void SetTouchPos(engine::Vec2 pixels); // shows the stick as if the finger were there, and tells `onDrag`
    bool HasMoved() const;                 // the finger has gone further than a resting hand trembles

    void OnCreate() override;
    void OnUpdate() override;

private:
    using Touch = DeviceTouchHandler;

    // ---- the finger
    void OnTouchStart(Touch& finger);
    void OnTouchHold(Touch& finger);
    void OnTouchEnd(Touch& finger);
    void Take(Touch& finger);      // from now on, it slides or draws
    void TakeEarly(Touch& finger); // one that came down while this was disabled
    void Decide(const Touch& finger, float units);
    void FollowSlide(const Touch& finger);
    void FollowPull(const Touch& finger);
    void BeginPull(engine::Vec2 finger);

    // ---- what its way means
    static engine::Vec2 WayOf(const Touch& finger) { return finger.Position() - finger.startPos; }
    bool GoesDown(const Touch& finger) const;
    bool BeginsPull(const Touch& finger) const;
    bool IsThrow(const Touch& finger) const;
    bool TeachesToSlide() const { return isLesson && sliceOnly; }
    bool IsInArea(engine::Vec2 finger) const { return finger.y < AreaHeight(); }
    float BallTop() const;                       // in pixels
    bool ReachesBall(const Touch& finger) const; // it began on the ball, beside it or above

    Touch touch;
    Listener listener;
    bool enabled = false;
    enum class Mode {
        Throws,
        OnlyTells, // that there are touches: after SetupOnTouch
        HoldsStick // where it is: after DisableHold
    };
    Mode mode = Mode::Throws;
    std::optional<double> early; // when a finger came down while this was disabled

    // ---- the touch that was taken
    enum class Use { None, Slides, Draws }; // what it does: slides the ball, or draws the stick
    Use use = Use::None;
    // What the finger seems to want, by where it comes down or, beside the ball, by its first way.
    enum class Wish {
        Pull,
        Slide, // until it goes down steeply
        Open   // taken for a pull, but a way to the side makes it a slide
    };
    Wish wish = Wish::Pull;
    engine::Vec2 dragStart; // where the pull began, or the finger last slid the ball, in pixels
    double dragTime = 0;    // when that was
    float furthest = 0;     // pixels that the pull has been away from its start, while below it
};

}
