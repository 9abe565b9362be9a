#include "game/ui/framework/widgets/UIHoldTrigger.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIHoldTrigger)
DEFINE_FIELDS(UIHoldTrigger, buttonImage)

namespace {
constexpr double kHoldSeconds = 2;
constexpr float kFlashSeconds = 0.5f;
constexpr Color kWhite{1, 1, 1, 1}, kRed{1, 0, 0, 1};
}

void UIHoldTrigger::OnPress(const CanvasTouch&) {
    holdDown = true;
    holdTime = Clock::GameTime();
}

void UIHoldTrigger::OnUpdate() {
    if (holdDown && Clock::GameTime() - holdTime > kHoldSeconds) {
        holdDown = false;
        onHold.Raise();
    }
    if (GameLog::isError != showAlert) showAlert ? HideAlert() : ShowAlert();
}

void UIHoldTrigger::ShowAlert() {
    showAlert = true;
    Tween::KillAll(*buttonImage);
    buttonImage->color = kWhite;
    Tween::Tint(*buttonImage, kRed, kFlashSeconds).SetCycles(Tween::kEndless, CycleMode::Yoyo);
}

void UIHoldTrigger::HideAlert() {
    showAlert = false;
    Tween::KillAll(*buttonImage);
    buttonImage->color = kWhite;
}

}
