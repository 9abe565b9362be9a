#include "game/core/input/MouseTouchHandler.h"

#include "engine/base/Clock.h"

namespace game {

using engine::TouchPhase;

void MouseTouchHandler::Update() {
    constexpr int kMouse = 0; // the number that it has among the fingers
    if (frameCount == engine::Clock::FrameCount()) return;
    frameCount = engine::Clock::FrameCount();
    const engine::Touch* mouse = engine::Input::FindTouch(kMouse);
    if (!mouse) return;
    if (mouse->phase == TouchPhase::Began) return Begin(*mouse);
    if (!InTouch) return;
    delta = mouse->position - lastMousePos;
    lastMousePos = mouse->position;
    if (mouse->phase == TouchPhase::Ended) return Release(mouse->at - mouse->since);
    const bool isOnScreen = DeviceTouchHandler::ValidScreenPos(lastMousePos, ScreenRect::WHOLE_SCREEN);
    if (mouse->phase != TouchPhase::Canceled && isOnScreen) return Hold();
    phase = TouchPhase::Canceled;
    InTouch = Moved = false;
    onTouchEnd.Raise(*this);
}

void MouseTouchHandler::Begin(const engine::Touch& mouse) {
    if (!DeviceTouchHandler::ValidScreenPos(mouse.position, ScreenArea)) return;
    startPos = lastMousePos = mouse.position;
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
    if (DeviceTouchHandler::IsTap(lastMousePos - startPos, seconds)) onTap.Raise(*this);
    onTouchEnd.Raise(*this);
    InTouch = false;
}

}
