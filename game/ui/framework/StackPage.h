// A page of the lobby, behind one of its tabs. It shows windows inside itself, each above the one before;
// the first is the page's own (kLobbyTabs).
#pragma once
#include "game/ui/framework/StackWindowController.h"

namespace game {

class StackPage : public WindowBase {
public:
    StackWindowController& windowController() const { return Owner().Need<StackWindowController>(); }

    void OnCreate() override;

protected:
    explicit StackPage(EWindow home) : home(home) {}
    void OnEnterBegin(const std::any& data) override; // shows the page's own window, which gets the data

private:
    EWindow home;
};

}
