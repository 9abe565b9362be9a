// Handlers that follow one finger, or the mouse, from where it touches down until it leaves. Their owner
// calls Update once a frame, which raises the events.
#pragma once
#include "engine/base/Event.h"
#include "engine/platform/Input.h"

namespace game {

enum class ScreenRect { LEFT_SCREEN, RIGHT_SCREEN, WHOLE_SCREEN };

// What all handlers know of the touch that they follow, or have followed last.
class TouchHandler {
public:
    static constexpr float TAP_TIME_THRESHOLD = 0.25f;  // real seconds
    static constexpr float TAP_DISTANCE_THRESHOLD = 10; // pixels

    ScreenRect ScreenArea; // where a touch must begin
    bool InTouch = false;
    bool Moved = false; // since the touch began
    engine::Vec2 startPos;
    engine::TouchPhase Phase() const { return phase; }
    engine::Vec2 Position() const { return InTouch ? position : engine::Vec2(); }
    engine::Vec2 DeltaPosition() const { return delta; } // since the last frame

    static bool ValidScreenPos(engine::Vec2 position, ScreenRect area); // whether it lies within
    static bool IsTap(engine::Vec2 way, double seconds) {               // from the touch's start to its end
        return way.Length() < TAP_DISTANCE_THRESHOLD && seconds < TAP_TIME_THRESHOLD;
    }

protected:
    explicit TouchHandler(ScreenRect area) : ScreenArea(area) {}
    bool BeginUpdate(); // false for a second update within a frame, which does nothing

    engine::TouchPhase phase = engine::TouchPhase::Ended;
    engine::Vec2 position, delta;

private:
    std::int64_t frameCount = -1; // the frame of the last update
};

class DeviceTouchHandler : public TouchHandler {
public:
    explicit DeviceTouchHandler(ScreenRect area = ScreenRect::WHOLE_SCREEN) : TouchHandler(area) {}

    // onTouchHold is raised in each frame between start and end. A tap is a short touch that stays where it
    // is: onTap is raised just before its onTouchEnd. InTouch, Moved and DeltaPosition still hold in both.
    engine::Event<DeviceTouchHandler&> onTouchStart, onTouchHold, onTouchEnd, onTap;

    void Update();

    int FingerID = 0;
    double Time() const { return time; } // Clock::RealTime when the finger came to Position

private:
    void Begin();
    void Follow();
    void End();

    double startTime = 0, time = 0;
};

}
