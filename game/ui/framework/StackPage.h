// A page of the lobby. It has a window stack of its own, with the page's window at the bottom
// (kLobbyTabs).
#pragma once
#include "game/ui/framework/StackWindowController.h"

namespace game {

// A window or view that has something open itself, such as a chat, which the back key closes first.
class IHasUpper {
public:
    virtual bool CloseUpper() = 0; // false when nothing is

protected:
    ~IHasUpper() = default;
};

class StackPage : public WindowBase {
public:
    StackWindowController& windowController() const { return Owner().Need<StackWindowController>(); }
    // Closes what lies above the page's own window, or is open in it; false when nothing does.
    bool CloseUpper();

    void WindowLeave() override;
    void OnCreate() override;

protected:
    explicit StackPage(EWindow home) : home(home) {}
    void OnEnterBegin(const std::any& data) override; // which goes to the page's window
    engine::Task LeaveAnim() override;                // until its windows have left

private:
    EWindow home;
    engine::Handle<WindowBase> leaving;
};

}
