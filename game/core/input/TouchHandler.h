// Follows one finger from where it touches down until it leaves. Its owner calls Update once a frame, which
// raises the events.
#pragma once
#include "engine/base/Event.h"
#include "engine/platform/Input.h"

namespace game {

enum class ScreenRect { LEFT_SCREEN, RIGHT_SCREEN, WHOLE_SCREEN };

class DeviceTouchHandler {
public:
    static constexpr float TAP_TIME_THRESHOLD = 0.25f;  // real seconds
    static constexpr float TAP_DISTANCE_THRESHOLD = 10; // pixels

    explicit DeviceTouchHandler(ScreenRect area = ScreenRect::WHOLE_SCREEN) : ScreenArea(area) {}

    // onTouchHold is raised in each frame between start and end. A tap is a short touch that stays where it
    // is: onTap is raised just before its onTouchEnd.
    engine::Event<DeviceTouchHandler&> onTouchStart, onTouchHold, onTouchEnd, onTap;

    void Update();

    ScreenRect ScreenArea; // where a touch must begin
    bool InTouch = false;  // still true while onTouchEnd is raised
    bool Moved = false;    // since the touch began
    int FingerID = 0;
    engine::Vec2 startPos;
    engine::TouchPhase Phase() const { return phase; }
    engine::Vec2 Position() const { return InTouch ? position : engine::Vec2(); }
    engine::Vec2 DeltaPosition() const { return delta; } // since the last frame
    double Time() const { return time; }                 // Clock::RealTime when the finger came to Position

    static bool ValidScreenPos(engine::Vec2 position, ScreenRect area); // whether it lies within
    static bool IsTap(engine::Vec2 way, double seconds) {               // from the touch's start to its end
        return way.Length() < TAP_DISTANCE_THRESHOLD && seconds < TAP_TIME_THRESHOLD;
    }

private:
    void Begin();
    void Follow();
    void End();

    engine::TouchPhase phase = engine::TouchPhase::Ended;
    engine::Vec2 position, delta;
    double startTime = 0, time = 0;
    std::int64_t frameCount = -1; // the frame of the last update: a second one within it does nothing
};

}
