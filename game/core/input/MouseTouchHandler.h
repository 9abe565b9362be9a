// Follows the mouse while its button is down, as DeviceTouchHandler follows a finger. Its listeners can tell
// how a touch has ended: InTouch is still true in onTouchEnd when the button was released, but already false
// when the mouse has left the screen. Moved is false by then in both cases.
#pragma once
#include "game/core/input/TouchHandler.h"

namespace game {

class MouseTouchHandler : public TouchHandler {
public:
    explicit MouseTouchHandler(ScreenRect area = ScreenRect::WHOLE_SCREEN) : TouchHandler(area) {}

    engine::Event<MouseTouchHandler&> onTouchStart, onTouchHold, onTouchEnd, onTap;

    void Update(); // once a frame

private:
    void Begin(const engine::Touch& mouse);
    void Hold();
    void Release(double seconds); // the time for which the button was down
    void Lose();
};

}
