// The full-screen windows of one area, as a history: the last one is seen, the others wait below. Windows
// are made once and kept. One that is destroyed stays in memory until the frame ends: plain pointers hold.
//
// UIManager is the controller for the whole screen. A window that shows others inside itself, such as a page
// of the lobby, has one of its own.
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
    static inline EWindow CurWndId{}; // the window that was shown last, by any controller; only set there
    engine::Event<WindowBase&> closeWindowNotifier; // after a window has closed

    WindowBase* GetTop() const;              // the one that is seen, or null
    WindowBase* GetWindow(EWindow id) const; // also one that waits below; or null

    // Opens a window, or goes back to it and closes those above. Null and without effect if it can't be made.
    virtual WindowBase* ShowWindow(EWindow id, ShowOption option = {});
    void CloseTop();
    void HideNormalWindow(); // the top one leaves, but keeps its place
    void ClearWindow();      // the top one leaves, and the history is forgotten
    virtual void ClearAll(); // the same, and all windows are destroyed

    // Called by a window that has begun to leave.
    virtual void OnWindowClose(WindowBase& window);

    // When the program is left, notes on the device what a signed-in player was looking at last. The server
    // is told at the next sign-in.
    virtual void QuitGameUILog();
    void OnApplicationPause(bool paused) override;
    void OnQuit() override { QuitGameUILog(); }

protected:
    // `num`: how many pages are open, or QuitRecord::kPopup. Without `replaces`, an earlier note stays.
    static void NoteQuit(EWindow id, int num, bool replaces);
    virtual engine::Object& WindowRoot() { return Owner(); } // what holds the windows
    virtual WindowBase* Take(EWindow id); // one that was put away, or a new one; null when it can't be made
    void Enter(WindowBase& window, engine::Object& root, ShowOption option);

    using WindowList = std::vector<engine::Handle<WindowBase>>;
    static WindowBase* Find(const WindowList& windows, EWindow id); // the last one of that id, or null
    static bool Remove(WindowList& windows, WindowBase& window);    // whether it was there

    WindowList stackWindows; // the history, from the bottom
    WindowList cacheWindows; // put away. A window is in one list at a time

private:
    void LetLeaveAbove(const WindowBase& window); // of the history
};

}
