#include "game/core/input/MouseTouchHandler.h"

namespace game {

using engine::TouchPhase;

void MouseTouchHandler::Update() {
    constexpr int kMouse = 0; // the number that it has among the fingers
    if (!BeginUpdate()) return;
    const engine::Touch* mouse = engine::Input::FindTouch(kMouse);
    if (mouse && mouse->phase == TouchPhase::Began) return Begin(*mouse);
    if (!InTouch) return;
    if (!mouse) return Lose(); // it was released while nobody called this
    delta = mouse->position - position;
    position = mouse->position;
    if (mouse->phase == TouchPhase::Ended) return Release(mouse->at - mouse->since);
    const bool isOnScreen = ValidScreenPos(position, ScreenRect::WHOLE_SCREEN);
    if (mouse->phase == TouchPhase::Canceled || !isOnScreen) return Lose();
    Hold();
}

void MouseTouchHandler::Begin(const engine::Touch& mouse) {
    if (!ValidScreenPos(mouse.position, ScreenArea)) return;
    startPos = mouse.position;
    position = mouse.position;
    phase = TouchPhase::Began;
    delta = {};
    Moved = false;
    InTouch = true;
    onTouchStart.Raise(*this);
}

void MouseTouchHandler::Hold() {
    const bool hasMoved = delta.Length() > 0;
    phase = hasMoved ? TouchPhase::Moved : TouchPhase::Stationary;
    Moved = Moved || hasMoved;
    onTouchHold.Raise(*this);
}

void MouseTouchHandler::Release(double seconds) {
    Moved = false;
    phase = TouchPhase::Ended;
    if (IsTap(position - startPos, seconds)) onTap.Raise(*this);
    onTouchEnd.Raise(*this);
    InTouch = false;
}

void MouseTouchHandler::Lose() {
    phase = TouchPhase::Canceled;
    Moved = false;
    InTouch = false;
    onTouchEnd.Raise(*this);
}

}
