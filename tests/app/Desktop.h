// A display that nobody sees, and a program on it: what it shows, and what reaches it from mouse and window.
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

    // With `home` as its user's folder, and what it says in `output`. One at a time.
    void Start(const std::filesystem::path& program, const std::filesystem::path& home,
               const std::filesystem::path& output, const std::vector<std::string>& environment = {});
    // Beside the one that runs; the second one's exit code.
    std::optional<int> StartAgain(double seconds, const std::vector<std::string>& environment = {});
    engine::ImageData Picture();      // of its window; empty without one
    void Click(engine::Vec2 pixels);  // from the window's lower left corner; brings it to the front
    void LookAway();                  // at another window
    void PressKey(unsigned long key); // of X11, such as XK_F11
    void MoveWindow(const engine::Window::Area& place);
    engine::Window::Area WindowPlace() const;      // on the screen
    bool HasWindow() const;                        // that can be seen
    void Minimise();                               // as window managers do
    void SetPanel(int height);                     // along the upper edge
    bool IsLocked(double seconds);                 // the screen, when nobody has touched anything for so long
    void CloseWindow();                            // as the button in its frame does
    void CloseTerminal();                          // where it was started
    void StopInTerminal();                         // as Ctrl+Z does there
    std::optional<int> WaitForEnd(double seconds); // its exit code

private:
    struct Screen;
    std::unique_ptr<Screen> screen;
};
