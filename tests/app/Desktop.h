// A display that nobody sees, without a window manager, and a program on it. Tests see there what it shows,
// and touch its window as a player, a window manager and a terminal would.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/render/ImageData.h"
#include "engine/render/Window.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class Desktop {
public:
    Desktop(int width, int height); // throws when there is no display
    ~Desktop();

    // ---- the program

    // With `home` as its user's folder, and what it says in `output`. There is one at a time.
    void Start(const std::filesystem::path& program, const std::filesystem::path& home,
               const std::filesystem::path& output, const std::vector<std::string>& environment = {});
    // Beside the one that runs, in the same way. Gives the second one's exit code; nothing when it still runs
    // after so many seconds, and then it is killed.
    std::optional<int> StartAgain(double seconds, const std::vector<std::string>& environment = {});
    std::optional<int> WaitForEnd(double seconds); // its exit code; nothing when it still runs then
    void CloseTerminal();                          // where it was started
    void StopInTerminal();                         // as Ctrl+Z does there

    // ---- the player
    engine::ImageData Picture();      // of its window; empty without one
    void Click(engine::Vec2 pixels);  // from the window's lower left corner; brings it to the front
    void PressKey(unsigned long key); // of X11, such as XK_F11
    void LookAway();                  // at another window

    // ---- the desktop around it
    bool HasWindow() const;                   // that can be seen
    engine::Window::Area WindowPlace() const; // on the screen
    void MoveWindow(const engine::Window::Area& place);
    void Minimise();
    void CloseWindow();            // as the button in its frame does
    void SetPanel(int height);     // along the upper edge
    bool IsLocked(double seconds); // the screen, when nobody has touched anything for so long

private:
    struct Screen;
    std::unique_ptr<Screen> screen;
};
