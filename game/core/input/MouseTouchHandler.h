// Follows the mouse while its button is down, as DeviceTouchHandler does a finger. A mouse that leaves the
// screen has let go before onTouchEnd is raised.
#pragma once
#include "game/core/input/TouchHandler.h"

namespace game {

class MouseTouchHandler {
public:
    explicit MouseTouchHandler(ScreenRect area = ScreenRect::WHOLE_SCREEN) : ScreenArea(area) {}

    engine::Event<MouseTouchHandler&> onTouchStart, onTouchHold, onTouchEnd, onTap;

    void Update(); // once a frame

    ScreenRect ScreenArea; // where a press must begin
    bool InTouch = false;
    bool Moved = false; // since it began; not at its end
    engine::Vec2 startPos;
    engine::TouchPhase Phase() const { return phase; }
    engine::Vec2 Position() const { return InTouch ? lastMousePos : engine::Vec2(); }
    engine::Vec2 DeltaPosition() const { return delta; }

private:
    void Begin(const engine::Touch& mouse);
    void Hold();
    void Release(double seconds); // after the press

    engine::TouchPhase phase = engine::TouchPhase::Ended;
    engine::Vec2 lastMousePos, delta;
    std::int64_t frameCount = -1; // the last one that was looked at
};

}
