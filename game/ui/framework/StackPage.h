// A page of the lobby. It has a window stack of its own, with the page's window at the bottom
// (kLobbyTabs).
#pragma once
#include "game/ui/framework/StackWindowController.h"

namespace game {

class StackPage : public WindowBase {
public:
    StackWindowController& windowController() const { return Owner().Need<StackWindowController>(); }

    void OnCreate() override;

protected:
    explicit StackPage(EWindow home) : home(home) {}
    void OnEnterBegin(const std::any& data) override; // which goes to the page's window

private:
    EWindow home;
};

}
