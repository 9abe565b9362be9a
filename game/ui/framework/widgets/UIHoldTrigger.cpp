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
    isHeld = true;
    heldSince = Clock::GameTime();
}

void UIHoldTrigger::OnUpdate() {
    constexpr double kSeconds = 2;
    if (isHeld && Clock::GameTime() - heldSince > kSeconds) {
        isHeld = false;
        onHold.Raise();
    }
    const bool hasError = GameLog::isError;
    if (hasError != isAlertShown) SetAlert(hasError);
}

void UIHoldTrigger::SetAlert(bool isOn) {
    constexpr Color kWhite{1, 1, 1, 1}, kRed{1, 0, 0, 1};
    constexpr float kFlashSeconds = 0.5f;
    isAlertShown = isOn;
    Tween::KillAll(*buttonImage);
    buttonImage->color = kWhite;
    if (isOn) Tween::Tint(*buttonImage, kRed, kFlashSeconds).SetCycles(Tween::kEndless, CycleMode::Yoyo);
}

}
