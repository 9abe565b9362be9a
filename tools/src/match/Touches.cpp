#include "tools/src/match/Touches.h"

#include "engine/base/Concat.h"
#include "engine/base/Guard.h"
#include "engine/canvas/Control.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;
using namespace game;

const Object& NeedFront(EWindow id) {
    if (const WindowBase* window = FrontWindow(id)) return window->Owner();
    throw Fault(Concat(NameOf(id), " isn't in front"));
}

Control* FindControl(std::string_view name) {
    for (Control* control : UIManager::Instance().Owner().AllInChildren<Control>(false))
        if (control->Owner().name == name && control->IsInteractable()) return control;
    return nullptr;
}

bool Press(Stage& stage, std::string_view name, float patienceSeconds) {
    constexpr float kSettled = 0.7f; // seconds
    constexpr int kTries = 3;        // it may go again, as a page does that comes too late
    Control* control = nullptr;
    for (int tries = 0; tries < kTries && !control; tries++) {
        if (!stage.RunUntil([&] { return FindControl(name); }, patienceSeconds)) return false;
        stage.Run(kSettled);
        control = FindControl(name);
    }
    if (!control) return false;
    stage.Tap(control->Owner());
    stage.Run(kSettled);
    return true;
}

bool WaitForLobby(Stage& stage) {
    const auto isThere = [] {
        return UIManager::Instance().GetWindow(EWindow::MainPage) && FindControl("mail");
    };
    if (!stage.RunUntil(isThere, 30)) return false;
    stage.Run(1);
    return true;
}

const Object& OpenPage(Stage& stage, ELobbyPage page) {
    const Object& lobby = UIManager::Instance().GetWindow(EWindow::MainPage)->Owner();
    stage.Tap(*lobby.FindDeep("tabs")->Children()[std::size_t(page)]);
    stage.Run(1);
    return lobby;
}

void OpenFriends(Stage& stage) {
    const Object& lobby = OpenPage(stage, ELobbyPage::Social);
    stage.Tap(*lobby.FindDeep("pageTabs")->Children().back()); // clubs come before them
    stage.Run(1);
}
