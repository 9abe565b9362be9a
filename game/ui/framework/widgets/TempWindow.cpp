#include "game/ui/framework/widgets/TempWindow.h"

#include "engine/canvas/CanvasGroup.h"
#include "game/core/audio/AudioManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TempWindow)

void TempWindow::Show(std::function<void()> shown) {
    Owner().SetActive(true);
    CanvasGroup::Of(Owner()).interactable = true;
    AudioManager::Instance().PlayEffect(AudioEnum::popupWindow);
    process.Stop();
    process = StartTask(*this, Enter(std::move(shown)));
}

void TempWindow::Hide(std::function<void()> hidden) {
    if (!IsActive()) return;
    CanvasGroup::Of(Owner()).interactable = false;
    process.Stop();
    process = StartTask(*this, Leave(std::move(hidden)));
}

Task TempWindow::Enter(std::function<void()> shown) {
    if (leaveTransition) leaveTransition->Stop();
    if (enterTransition) co_await enterTransition->PlayUntilFinish();
    if (shown) shown();
}

Task TempWindow::Leave(std::function<void()> hidden) {
    if (enterTransition) enterTransition->Stop();
    if (leaveTransition) co_await leaveTransition->PlayUntilFinish();
    Owner().SetActive(false);
    if (hidden) hidden();
}

}
