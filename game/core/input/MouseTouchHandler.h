// Follows the mouse while its button is down, as DeviceTouchHandler follows a finger. If the mouse leaves
// the screen with its button down, that ends the touch, and InTouch is false already when onTouchEnd is
// raised.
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
    bool Moved = false; // since the touch began; false again at its end
    engine::Vec2 startPos;
    engine::TouchPhase Phase() const { return phase; }
    engine::Vec2 Position() const { return InTouch ? lastMousePos : engine::Vec2(); }
    engine::Vec2 DeltaPosition() const { return delta; }

private:
    void Begin(const engine::Touch& mouse);
    void Hold();
    void Release(double seconds); // the time for which the button was down

    engine::TouchPhase phase = engine::TouchPhase::Ended;
    engine::Vec2 lastMousePos, delta;
    std::int64_t frameCount = -1; // the frame of the last update: a second one within it does nothing
};

}
