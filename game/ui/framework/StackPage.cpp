#include "game/ui/framework/StackPage.h"

using namespace engine;

namespace game {

void StackPage::OnCreate() { Owner().Add<StackWindowController>(); }

void StackPage::OnEnterBegin(const std::any& data) { windowController().ShowWindow(home, {data}); }

bool StackPage::CloseUpper() {
    WindowBase* top = windowController().GetTop();
    if (!top) return false;
    if (top->WindowId() == home) {
        auto* window = dynamic_cast<IHasUpper*>(top);
        return window && window->CloseUpper();
    }
    top->GoBack();
    return true;
}

void StackPage::WindowLeave() {
    if (!IsActive()) return;
    leaving = windowController().GetTop();
    windowController().ClearWindow();
    WindowBase::WindowLeave();
}

Task StackPage::LeaveAnim() {
    co_await NextFrame();
    while (leaving && leaving->IsShown()) co_await NextFrame();
}

}
