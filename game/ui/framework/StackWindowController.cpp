#include "game/ui/framework/StackWindowController.h"

#include "common/GameConstDefine.h"
#include "engine/canvas/RectTransform.h"
#include "game/core/log/GameLog.h"
#include "game/core/state/GameFramework.h"
#include "game/data/managers/QuitRecord.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(StackWindowController)

namespace {
void Log(const char* what, EWindow id) { GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, what, NameOf(id)); }
}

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
        while (GetTop() != window) {
            Handle<WindowBase> above = stackWindows.back();
            stackWindows.pop_back();
            if (!above) continue;
            Log("History window leave", above->WindowId());
            cacheWindows.push_back(above);
            above->WindowLeave();
        }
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

void StackWindowController::CloseTop() {
    if (WindowBase* top = GetTop()) {
        Log("Close top window", top->WindowId());
        top->Close();
    }
}

void StackWindowController::OnWindowClose(WindowBase& window) {
    Log("On close window", window.WindowId());
    Remove(cacheWindows, window);
    cacheWindows.push_back(window);
    if (Remove(stackWindows, window))
        if (WindowBase* top = GetTop()) {
            Log("Show last window", top->WindowId());
            CurWndId = top->WindowId();
            top->Show();
        }
    closeWindowNotifier.Raise(window);
}

void StackWindowController::HideNormalWindow() {
    if (WindowBase* top = GetTop()) top->WindowLeave();
}

void StackWindowController::ClearWindow() {
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, Owner().name, "clear window");
    Handle<WindowBase> top = GetTop();
    WindowList all = std::exchange(stackWindows, {});
    cacheWindows.insert(cacheWindows.end(), all.begin(), all.end());
    if (top) top->WindowLeave();
}

void StackWindowController::ClearAll() {
    ClearWindow();
    for (auto& window : std::exchange(cacheWindows, {}))
        if (window) window->Destroy();
}

void StackWindowController::NoteQuit(EWindow id, int num, bool replaces) {
    auto text = [](const char* part) { return part ? part : ""; };
    QuitRecord::Note(Concat(text(GetString(id)), ' ', text(GetCommentString(id))), num, replaces);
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
