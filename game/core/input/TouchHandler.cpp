#include "game/core/input/TouchHandler.h"

#include "engine/base/Clock.h"
#include "engine/platform/Screen.h"

namespace game {

using engine::TouchPhase;

bool TouchHandler::ValidScreenPos(engine::Vec2 position, ScreenRect area) {
    const auto width = float(engine::Screen::Width()), height = float(engine::Screen::Height());
    if (position.y < 0 || position.y > height) return false;
    switch (area) {
    case ScreenRect::LEFT_SCREEN:
        return position.x >= 0 && position.x < width / 2;
    case ScreenRect::RIGHT_SCREEN:
        return position.x >= width / 2 && position.x < width;
    case ScreenRect::WHOLE_SCREEN:
        break;
    }
    return position.x >= 0 && position.x <= width;
}

bool TouchHandler::BeginUpdate() {
    const bool isNewFrame = frameCount != engine::Clock::FrameCount();
    frameCount = engine::Clock::FrameCount();
    return isNewFrame;
}

void DeviceTouchHandler::Update() {
    if (!BeginUpdate()) return;
    if (InTouch)
        Follow();
    else
        Begin();
}

void DeviceTouchHandler::Begin() {
    for (const engine::Touch& touch : engine::Input::Touches()) {
        if (touch.phase != TouchPhase::Began || !ValidScreenPos(touch.position, ScreenArea)) continue;
        FingerID = touch.finger;
        position = startPos = touch.position;
        startTime = time = touch.at;
        delta = {};
        Moved = false;
        InTouch = true;
        phase = TouchPhase::Began;
        return onTouchStart.Raise(*this);
    }
}

void DeviceTouchHandler::Follow() {
    const engine::Touch* touch = engine::Input::FindTouch(FingerID);
    if (!touch) {
        phase = TouchPhase::Canceled;
        End(); // whose listeners may still ask for the last movement
        delta = {};
        return;
    }
    position = touch->position;
    delta = touch->delta;
    phase = touch->phase;
    time = touch->at;
    switch (phase) {
    case TouchPhase::Ended:
        if (IsTap(position - startPos, time - startTime)) onTap.Raise(*this);
        return End();
    case TouchPhase::Canceled:
        return End();
    case TouchPhase::Moved:
        Moved = true;
        return onTouchHold.Raise(*this);
    case TouchPhase::Stationary:
        return onTouchHold.Raise(*this);
    case TouchPhase::Began:
        return;
    }
}

void DeviceTouchHandler::End() {
    onTouchEnd.Raise(*this);
    InTouch = Moved = false;
}

}
