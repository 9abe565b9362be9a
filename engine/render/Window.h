// The program's window, and with it the graphics. There is one at a time. Without one, textures, meshes and
// batches only keep their data; what was drawn in one window must be gone before the next one opens.
#pragma once
#include "engine/base/Fields.h"
#include "engine/render/ImageData.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct SDL_Point;
struct SDL_Window;

namespace engine {

class RenderTarget;

class Window {
public:
    struct Area { // of the desktop, in its own units
        int x = 0, y = 0, width = 0, height = 0;
        bool operator==(const Area&) const = default;
        FIELDS(x, y, width, height)
    };
    struct Place { // the corner of its frame (but see PlacedBy), and its size without the frame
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
        // Where it opens; asked once there is a display. None: in the middle; CurrentPlace may be wrong then.
        std::function<Place()> findPlace{};
        ImageData icon{};
    };
    // Null on a machine without graphics; `error` then says so in words for the player.
    static std::unique_ptr<Window> Open(const Options& options, std::string& error);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    static std::vector<Area> Screens(); // without the desktop's panels; empty before there is a display
    // None while it is minimised, or fills its screen without a frame.
    std::optional<Place> CurrentPlace();
    // Not for a window that is minimised or maximised: that would also bring it to the front.
    void SetPlace(const Place& place);

    // The size of the picture to draw for it, in pixels.
    int Width() const;
    int Height() const;
    // Shows the picture, scaled to the window, and waits for the screen's next refresh.
    void Present(RenderTarget& picture);
    SDL_Window* Native() const { return window; }

private:
    Window() = default;
    static std::unique_ptr<Window> OpenOn(const char* card, const Options& options, std::string& error);
    void Create(const Options& options);
    void SetLeastSize(const Place& place);

    // Which corner a new window has where it is created: that of its frame or, over SDL 3, that of its
    // inside. Places are counted by the same one. Unknown while it has no frame, and both are one.
    enum class PlacedBy { Unknown, Frame, Inside };
    static PlacedBy FindPlacedBy(SDL_Window* window, const Place& opened); // before anybody moves it
    SDL_Point WayToPosition() const; // from the corner of its place to what SDL calls its position

    SDL_Window* window = nullptr;
    void* context = nullptr;             // OpenGL's, of SDL
    Place opened;                        // where it was created
    int leastWidth = 0, leastHeight = 0; // as in Options
    PlacedBy placedBy = PlacedBy::Unknown;
};

bool HasGraphics();     // a window is open
bool HasFastGraphics(); // and the processor doesn't draw itself

}
