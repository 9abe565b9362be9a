/*
 * Finds controls by the name of their object, and runs the stage until they are there to be
 * touched. Press and WaitForLobby poll FindControl in this way, while OpenPage expects the lobby
 * to exist already and throws otherwise.
 */
#include "tools/src/match/Touches.h"

#include "engine/base/Guard.h"
#include "engine/canvas/Control.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;
using namespace game;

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
        // Each try has the full patience, and the first one that runs out ends it all. The control
        // is looked up again after the pause because it may have gone meanwhile; only what the
        // second search finds is tapped.
        if (!stage.RunUntil([&] { return FindControl(name); }, patienceSeconds)) return false;
        stage.Run(kSettled);
        control = FindControl(name);
    }
    if (!control) return false;
    stage.TapAndWait(control->Owner(), kSettled);
    return true;
}

bool Comes(Stage& stage, EWindow window, float patienceSeconds) {
    return stage.RunUntil([window] { return FrontWindow(window); }, patienceSeconds);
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
    const WindowBase* window = UIManager::Instance().GetWindow(EWindow::MainPage);
    if (!window) throw Fault("the lobby isn't open");
    const Object& lobby = window->Owner();
    // The number of the page is also the index of its tab, so the tabs must lie in the order of
    // ELobbyPage.
    stage.TapAndWait(ChildOf(PartOf(lobby, "tabs"), int(page)), 1);
    return lobby;
}

void OpenFriends(Stage& stage) {
    const Object& lobby = OpenPage(stage, ELobbyPage::Social);
    stage.TapAndWait(ChildOf(PartOf(lobby, "pageTabs"), -1), 1); // clubs come before them
}
