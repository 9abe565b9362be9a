/*
 * Runs coming and going as tasks of which only the newest goes on. Show and Hide set whether the
 * panel takes input, then hand their task to Change, which stops the former one along with its
 * pending call.
 */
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
    Change(Enter(std::move(shown)));
}

void TempWindow::Hide(std::function<void()> hidden) {
    if (!IsActive()) return;
    CanvasGroup::Of(Owner()).interactable = false;
    Change(Leave(std::move(hidden)));
}

void TempWindow::Change(Task task) {
    process.Stop();
    const TaskHandle started = StartTask(*this, std::move(task));
    // Without a transition, Enter can end inside StartTask and its call may already have used
    // Hide; storing the ended handle then would lose the newer one.
    if (started.IsRunning()) process = started; // else its call may have begun the next change
}

Task TempWindow::Enter(std::function<void()> shown) {
    if (leaveTransition) leaveTransition->Stop();
    if (enterTransition) co_await enterTransition->PlayUntilFinish();
    if (shown) shown();
}

Task TempWindow::Leave(std::function<void()> hidden) {
    if (enterTransition) enterTransition->Stop();
    if (leaveTransition) co_await leaveTransition->PlayUntilFinish();
    // Switched off before the call, so that a Show made from `hidden` isn't undone.
    Owner().SetActive(false);
    if (hidden) hidden();
}

}
