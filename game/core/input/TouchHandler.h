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

    // A tap is raised before the end that makes it one.
    engine::Event<DeviceTouchHandler&> onTouchStart, onTouchHold, onTouchEnd, onTap;

    void Update();

    ScreenRect ScreenArea; // where a touch must begin
    bool InTouch = false;  // still true while onTouchEnd is raised
    bool Moved = false;    // since it began
    int FingerID = 0;
    engine::Vec2 startPos;
    engine::TouchPhase Phase() const { return phase; }
    engine::Vec2 Position() const { return InTouch ? position : engine::Vec2(); }
    engine::Vec2 DeltaPosition() const { return delta; }
    double Time() const { return time; } // Clock::RealTime when the finger came there

    static bool ValidScreenPos(engine::Vec2 position, ScreenRect area);

private:
    void Begin();
    void Follow();
    void End();

    engine::TouchPhase phase = engine::TouchPhase::Ended;
    engine::Vec2 position, delta;
    double startTime = 0, time = 0;
    std::int64_t frameCount = -1; // the last one that was looked at
};

}
