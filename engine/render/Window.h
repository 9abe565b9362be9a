// The window and its graphics. One at a time; while none is open, textures, meshes and batches only keep
// data.
#pragma once
#include "engine/base/Fields.h"
#include "engine/render/ImageData.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct SDL_Window;

namespace engine {

class RenderTarget;

class Window {
public:
    struct Area {
        int x = 0, y = 0, width = 0, height = 0;
        bool operator==(const Area&) const = default;
        FIELDS(x, y, width, height)
    };
    struct Place { // its frame's corner, and its size without the frame
        int x = 0, y = 0, width = 540, height = 960;
        bool isMaximized = false;
        bool operator==(const Place&) const = default;
        FIELDS(x, y, width, height, isMaximized)
    };
    struct Options {
        std::string title;
        int width = 540, height = 960;
        bool hidden = false;                 // for tools and tests: draws without a display too
        bool embedded = false;               // OpenGL ES 3, as on phones
        int leastWidth = 0, leastHeight = 0; // that the player can give it
        std::function<Place()> findPlace{};  // asked once there is a display
        ImageData icon{};
    };
    // Null on a machine without graphics; `error` then says so in words for the player.
    static std::unique_ptr<Window> Open(const Options& options, std::string& error);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    static std::vector<Area> Screens(); // without panels
    // None while it is minimised, or fills its screen without a frame.
    std::optional<Place> CurrentPlace();
    // Not for a window that is minimised or maximised: that would also bring it to the front.
    void SetPlace(const Place& place);

    int Width() const; // of the picture to draw for it, in pixels; follows resizing
    int Height() const;
    // Shows the picture, scaled to the window, and waits for the screen's next refresh.
    void Present(RenderTarget& picture);
    SDL_Window* Native() const { return window; }

private:
    Window() = default;
    static std::unique_ptr<Window> OpenOn(const char* card, const Options& options, std::string& error);
    SDL_Window* window = nullptr;
    void* context = nullptr;
    Place opened;
    std::optional<bool> isPlacedByInside; // as over SDL 3: a new one's place isn't its frame's corner
};

bool HasGraphics();
bool HasFastGraphics(); // false where the processor draws

}
