#include "game/ui/framework/StackWindowController.h"

#include "common/GameConstDefine.h"
#include "engine/canvas/RectTransform.h"
#include "game/core/log/GameLog.h"
#include "game/core/state/GameFramework.h"
#include "game/data/managers/QuitRecord.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(StackWindowController)

static void Log(const char* what, EWindow id) {
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, what, NameOf(id));
}

// ---- lists of windows. A handle in them is empty when its window was destroyed, with all others (ClearAll).

WindowBase* StackWindowController::Find(const WindowList& windows, EWindow id) {
    for (std::size_t i = windows.size(); i-- > 0;)
        if (windows[i] && windows[i]->WindowId() == id) return windows[i].Get();
    return nullptr;
}
bool StackWindowController::Remove(WindowList& windows, WindowBase& window) {
    return std::erase(windows, Handle<WindowBase>(window)) > 0;
}

WindowBase* StackWindowController::GetTop() const {
    return stackWindows.empty() ? nullptr : stackWindows.back().Get();
}
WindowBase* StackWindowController::GetWindow(EWindow id) const { return Find(stackWindows, id); }

// ---- opening

WindowBase* StackWindowController::Take(EWindow id) {
    WindowBase* window = Find(cacheWindows, id);
    if (!window) return Windows::Load(id, WindowRoot());
    Remove(cacheWindows, *window);
    return window;
}

void StackWindowController::Enter(WindowBase& window, Object& root, ShowOption option) {
    Object& object = window.Owner();
    window.SetController(this);
    object.SetParent(&root, false);
    object.SetAsLastSibling();
    object.SetLocalScale({1, 1, 1});
    RectTransform::Of(object).StretchToParent();
    window.Show(std::move(option.value));
}

WindowBase* StackWindowController::ShowWindow(EWindow id, ShowOption option) {
    Log("Request show window", id);
    if (WindowBase* window = GetWindow(id)) {
        Log("Show history window", id);
        LetLeaveAbove(*window);
        CurWndId = id;
        window->Show(std::move(option.value));
        return window;
    }
    WindowBase* window = Take(id);
    if (!window) return nullptr;
    Handle<WindowBase> covered = GetTop();
    stackWindows.push_back(*window);
    if (covered) {
        Log("Close top window", covered->WindowId());
        covered->WindowLeave();
    }
    CurWndId = id;
    Log("Load new window and show", id);
    Enter(*window, WindowRoot(), std::move(option));
    return window;
}

void StackWindowController::LetLeaveAbove(const WindowBase& window) {
    // Those that leave may change the history, and even take the window out of it.
    while (GetWindow(window.WindowId()) && GetTop() != &window) {
        const Handle<WindowBase> above = stackWindows.back();
        stackWindows.pop_back();
        if (!above) continue;
        Log("History window leave", above->WindowId());
        cacheWindows.push_back(above);
        above->WindowLeave();
    }
}

// ---- closing

void StackWindowController::CloseTop() {
    WindowBase* top = GetTop();
    if (!top) return;
    Log("Close top window", top->WindowId());
    top->Close();
}

void StackWindowController::OnWindowClose(WindowBase& window) {
    Log("On close window", window.WindowId());
    Remove(cacheWindows, window);
    cacheWindows.push_back(window);
    const bool wasInHistory = Remove(stackWindows, window);
    WindowBase* next = wasInHistory ? GetTop() : nullptr;
    if (next) {
        Log("Show last window", next->WindowId());
        CurWndId = next->WindowId();
        next->Show();
    }
    closeWindowNotifier.Raise(window);
}

void StackWindowController::HideNormalWindow() {
    if (WindowBase* top = GetTop()) top->WindowLeave();
}

void StackWindowController::ClearWindow() {
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, Owner().name, "clear window");
    const Handle<WindowBase> top = GetTop();
    cacheWindows.insert(cacheWindows.end(), stackWindows.begin(), stackWindows.end());
    stackWindows.clear(); // first: a window that leaves may open others
    if (top) top->WindowLeave();
}

void StackWindowController::ClearAll() {
    ClearWindow();
    WindowList all = std::move(cacheWindows);
    all.insert(all.end(), stackWindows.begin(), stackWindows.end()); // opened by those that have left
    cacheWindows.clear();
    stackWindows.clear();
    for (auto& window : all)
        if (window) window->Destroy();
}

// ---- leaving the program

void StackWindowController::NoteQuit(EWindow id, int num, bool replaces) {
    const auto orNothing = [](const char* text) { return text ? text : ""; };
    QuitRecord::Note(Concat(orNothing(GetString(id)), ' ', orNothing(GetCommentString(id))), num, replaces);
}

void StackWindowController::OnApplicationPause(bool paused) {
    if (!paused) return;
    GameLog::Log("Quit", "OnApplicationPause");
    QuitGameUILog();
}

void StackWindowController::QuitGameUILog() {
    if (GameFramework::IsLoginSuccess && !stackWindows.empty())
        NoteQuit(CurWndId, int(stackWindows.size()), false);
}

}
