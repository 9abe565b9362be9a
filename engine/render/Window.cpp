#include "engine/render/Window.h"

#include "engine/assets/ImageFile.h"
#include "engine/base/Log.h"
#include "engine/render/Gl.h"
#include "engine/render/RenderTarget.h"

#include <SDL.h>

namespace engine {

static bool open = false;

bool HasGraphics() { return open; }

static void SetIcon(SDL_Window* window, const ImageData& image) {
    std::vector<std::uint8_t> pixels = StraightPixels(image);
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> icon(
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), image.width, image.height, 32, image.width * 4,
                                           SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    if (icon) SDL_SetWindowIcon(window, icon.get());
}

bool HasFastGraphics() {
    if (!open) return false;
    std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return name.find("llvmpipe") == name.npos && name.find("softpipe") == name.npos &&
           name.find("SwiftShader") == name.npos;
}

static bool StartVideo(const Window::Options& options, const char* card) {
    const bool isChosen = std::getenv("SDL_VIDEODRIVER"), hidden = options.hidden;
    if (hidden) SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // Ctrl+C would be an event that nobody reads
    if (hidden && !isChosen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (hidden) SDL_SetHint("SDL_HINT_EGL_DEVICE", card);  // by its place in the list, "0" or later
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str()); // as the desktop's settings and mixers list it
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // would end the whole desktop's effects
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    // Where no display answers, this one still would, and the player would see nothing.
    if (hidden || isChosen || std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen") return true;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_SetError("only an invisible one");
    return false;
}

std::vector<Window::Area> Window::Screens() {
    std::vector<Area> screens;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); i++)
        if (SDL_Rect room; SDL_GetDisplayUsableBounds(i, &room) == 0 && room.w > 0) // one that is on
            screens.push_back({room.x, room.y, room.w, room.h});
    return screens;
}

// Window managers have full screens of their own, which SDL's flags don't show.
static bool FillsScreen(SDL_Window* window) {
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_Rect screen{};
    return SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &screen) == 0 && width >= screen.w &&
           height >= screen.h;
}

// From a window's place to its inside.
static SDL_Point ToInside(SDL_Window* window, bool isPlacedByInside) {
    SDL_Point way{};
    if (!isPlacedByInside) SDL_GetWindowBordersSize(window, &way.y, &way.x, nullptr, nullptr);
    return way;
}

// Of one that opened there; unknown until its frame has come. Window managers may have moved it down, so that
// its title can be seen.
static std::optional<bool> IsPlacedByInside(SDL_Window* window, const Window::Place& place) {
    int x = 0, y = 0, top = 0, left = 0;
    SDL_GetWindowPosition(window, &x, &y);
    SDL_GetWindowBordersSize(window, &top, &left, nullptr, nullptr);
    if (top == 0 && left == 0) return {};
    return left > 0 ? x == place.x : y == place.y;
}

std::optional<Window::Place> Window::CurrentPlace() {
    const Uint32 flags = SDL_GetWindowFlags(window);
    if (flags & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN | SDL_WINDOW_FULLSCREEN)) return {};
    Place place{.isMaximized = (flags & SDL_WINDOW_MAXIMIZED) != 0};
    if (!place.isMaximized && FillsScreen(window)) return {};
    if (!isPlacedByInside && !place.isMaximized) isPlacedByInside = IsPlacedByInside(window, opened);
    const SDL_Point inside = ToInside(window, isPlacedByInside.value_or(false));
    SDL_GetWindowPosition(window, &place.x, &place.y);
    SDL_GetWindowSize(window, &place.width, &place.height);
    place.x -= inside.x;
    place.y -= inside.y;
    return place;
}

// On a low screen all of it has to be seen.
static void SetLeastSize(SDL_Window* window, int width, int height, const Window::Place& place) {
    SDL_SetWindowMinimumSize(window, width, std::min(height, place.height));
}

void Window::SetPlace(const Place& place) {
    int leastWidth = 0, leastHeight = 0;
    SDL_GetWindowMinimumSize(window, &leastWidth, &leastHeight);
    SetLeastSize(window, leastWidth, leastHeight, place);
    const SDL_Point inside = ToInside(window, isPlacedByInside.value_or(false));
    SDL_SetWindowSize(window, place.width, place.height);
    SDL_SetWindowPosition(window, place.x + inside.x, place.y + inside.y);
}

std::unique_ptr<Window> Window::Open(const Options& options, std::string& error) {
    std::unique_ptr<Window> window = OpenOn(nullptr, options, error);
    // Without a display, any other card will do. The last one is the processor, which draws everything.
    std::string ignored;
    for (const char* card : {"1", "2", "3", "4", "5", "6", "7"})
        if (!window && options.hidden) window = OpenOn(card, options, ignored);
    return window;
}

std::unique_ptr<Window> Window::OpenOn(const char* card, const Options& options, std::string& error) {
    if (open) {
        error = "a window is open already";
        return nullptr;
    }
    SDL_SetMainReady();
    if (!StartVideo(options, card)) {
        error = Concat("No display was found (", SDL_GetError(), ").");
        return nullptr;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, options.embedded ? 0 : 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK,
                        options.embedded ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    std::unique_ptr<Window> result(new Window);
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI |
                   (options.hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    Place place{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width, options.height};
    if (options.findPlace) place = options.findPlace();
    result->window =
        SDL_CreateWindow(options.title.c_str(), place.x, place.y, place.width, place.height, flags);
    if (result->window) {
        if (options.leastWidth > 0)
            SetLeastSize(result->window, options.leastWidth, options.leastHeight, place);
        if (!options.icon.IsEmpty()) SetIcon(result->window, options.icon);
        result->context = SDL_GL_CreateContext(result->window);
        result->opened = place;
        SDL_PumpEvents();
        result->isPlacedByInside = IsPlacedByInside(result->window, place);
        // Not from the beginning: some window managers then forget its frame, and restore it beside its
        // place.
        if (place.isMaximized) SDL_MaximizeWindow(result->window);
    }
    if (!result->context) {
        error = Concat("This machine's graphics can't run the game: OpenGL 3.3 is needed (", SDL_GetError(),
                       ").");
        return nullptr;
    }
    SDL_GL_SetSwapInterval(options.hidden ? 0 : 1);
    open = true;
    LogInfo("graphics: ", reinterpret_cast<const char*>(glGetString(GL_RENDERER)), ", ",
            reinterpret_cast<const char*>(glGetString(GL_VERSION)));
    return result;
}

Window::~Window() {
    if (context) {
        gl::EndContext();
        SDL_GL_DeleteContext(context);
        open = false;
    }
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

static Vec2 Pixels(SDL_Window* window) {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return {float(width), float(height)};
}

// As large as the window, unless the processor would draw for too long.
static Vec2 PictureSize(SDL_Window* window) {
    constexpr float kMost = 1920 * 1200;
    const Vec2 all = Pixels(window);
    return HasFastGraphics() ? all : all * std::min(1.f, std::sqrt(kMost / std::max(all.x * all.y, 1.f)));
}

int Window::Width() const { return int(PictureSize(window).x); }
int Window::Height() const { return int(PictureSize(window).y); }

void Window::Present(RenderTarget& picture) {
    picture.BindForReading();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // Pictures start with the top row, the window with the bottom one.
    const Vec2 all = Pixels(window);
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), 0, int(all.y), int(all.x), 0,
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
    SDL_GL_SwapWindow(window);
}

}
