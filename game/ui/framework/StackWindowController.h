// The full-screen windows of one area, as a history: the last one is seen, the others wait below. Windows are
// made once and kept for the next time. UIManager is the one for the whole screen; a window that shows others
// inside itself has its own.
#pragma once
#include "engine/base/Event.h"
#include "game/ui/framework/WindowBase.h"

namespace game {

// What a window is opened with.
struct ShowOption {
    std::any value;
    static ShowOption Data(std::any data) { return {std::move(data)}; }
};

class StackWindowController : public View {
public:
    static inline EWindow CurWndId{};               // the window that was shown last, in any stack
    engine::Event<WindowBase&> closeWindowNotifier; // after a window has closed

    WindowBase* GetTop() const; // or null
    WindowBase* GetWindow(EWindow id) const;

    // Opens a window, or goes back to it and closes those above. Null, and nothing happens, when it can't be
    // made.
    virtual WindowBase* ShowWindow(EWindow id, ShowOption option = {});
    void CloseTop();
    void HideNormalWindow();                        // the top one leaves, but keeps its place
    void ClearWindow();                             // the top one leaves, and all are put away
    virtual void ClearAll();                        // destroys all of them
    virtual void OnWindowClose(WindowBase& window); // which has begun to leave

    // Notes on the device what a signed-in player was looking at last. The server is told at the next
    // sign-in.
    virtual void QuitGameUILog(); // notes where the player quits
    void OnApplicationPause(bool paused) override;
    void OnQuit() override { QuitGameUILog(); }

protected:
    static void NoteQuit(EWindow id, int num, bool replaces);
    virtual engine::Object& WindowRoot() { return Owner(); }
    virtual WindowBase* Take(EWindow id); // one that was put away, or a new one; null when there is none
    void Enter(WindowBase& window, engine::Object& root, ShowOption option);

    using WindowList = std::vector<engine::Handle<WindowBase>>;
    static WindowBase* Find(const WindowList& windows, EWindow id); // the last one
    static bool Remove(WindowList& windows, WindowBase& window);

    WindowList stackWindows, cacheWindows; // a window is in one list at a time
};

}
