// The window and its graphics. One at a time; while none is open, textures, meshes and batches only keep
// data.
#pragma once
#include <memory>
#include <string>

struct SDL_Window;

namespace engine {

class RenderTarget;

class Window {
public:
    struct Options {
        std::string title;
        int width = 540, height = 960;
        bool hidden = false;   // for tools and tests: draws without a display too
        bool embedded = false; // OpenGL ES 3, as on phones
    };
    // Null on a machine without graphics; `error` then says so in words for the player.
    static std::unique_ptr<Window> Open(const Options& options, std::string& error);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    int Width() const; // in pixels, follows resizing
    int Height() const;
    // Shows the picture, scaled to the window, and waits for the screen's next refresh.
    void Present(RenderTarget& picture);
    SDL_Window* Native() const { return window; }

private:
    Window() = default;
    SDL_Window* window = nullptr;
    void* context = nullptr;
};

bool HasGraphics();
bool HasFastGraphics(); // false where the processor draws

}
