/*
 * Raises `onHold` after a long press, and flashes the button red as long as the log has an error.
 * OnUpdate does both by polling, with `showAlert` remembering whether the flashing is on, so that
 * the endless tween isn't started anew at each update.
 */
#include "game/ui/framework/widgets/UIHoldTrigger.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIHoldTrigger)
DEFINE_FIELDS(UIHoldTrigger, buttonImage)

void UIHoldTrigger::OnPress(const CanvasTouch&) {
    holdDown = true;
    holdTime = Clock::GameTime();
}

void UIHoldTrigger::OnUpdate() {
    constexpr double kSeconds = 2;
    if (holdDown && Clock::GameTime() - holdTime > kSeconds) {
        // Cleared before the event, so one press raises it once: pressed at 10, at the first
        // update after 12.
        holdDown = false;
        onHold.Raise();
    }
    if (GameLog::isError && !showAlert) ShowAlert();
    if (!GameLog::isError && showAlert) HideAlert();
}

void UIHoldTrigger::ShowAlert() {
    constexpr Color kRed{1, 0, 0, 1};
    constexpr float kFlashSeconds = 0.5f;
    HideAlert(); // ends other colours that it may be on its way to
    // Set after HideAlert, which clears it.
    showAlert = true;
    Tween::Tint(*buttonImage, kRed, kFlashSeconds).SetCycles(Tween::kEndless, CycleMode::Yoyo);
}

void UIHoldTrigger::HideAlert() {
    constexpr Color kWhite{1, 1, 1, 1};
    showAlert = false;
    Tween::KillAll(*buttonImage);
    // A killed tween may leave the colour halfway to red.
    buttonImage->color = kWhite;
}

}
