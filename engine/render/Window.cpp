#include "engine/render/Window.h"

#include "engine/assets/ImageFile.h"
#include "engine/base/Log.h"
#include "engine/render/Gl.h"
#include "engine/render/RenderTarget.h"

#include <SDL.h>

namespace engine {

// What draws, from when a window opens until it closes.
static enum class Graphics { None, Processor, Card } graphics = Graphics::None;

bool HasGraphics() { return graphics != Graphics::None; }
bool HasFastGraphics() { return graphics == Graphics::Card; }

static Graphics FindGraphics() {
    const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    for (const char* drawnByProcessor : {"llvmpipe", "softpipe", "SwiftShader"})
        if (name.find(drawnByProcessor) != name.npos) return Graphics::Processor;
    return Graphics::Card;
}

// ---- places

std::vector<Window::Area> Window::Screens() {
    std::vector<Area> screens;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); i++)
        if (SDL_Rect room; SDL_GetDisplayUsableBounds(i, &room) == 0 && room.w > 0) // else it is off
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

// How far its inside is from the corner of its frame.
static SDL_Point FrameOf(SDL_Window* window) {
    SDL_Point frame{};
    SDL_GetWindowBordersSize(window, &frame.y, &frame.x, nullptr, nullptr);
    return frame;
}

// SDL always tells where the inside is: of a window opened at 100 with a frame of 5, at 105 or, over SDL 3,
// at 100. Window managers may have moved it down, so that its title can be seen: then only x tells.
Window::PlacedBy Window::FindPlacedBy(SDL_Window* window, const Place& opened) {
    int x = 0, y = 0;
    SDL_GetWindowPosition(window, &x, &y);
    const SDL_Point frame = FrameOf(window);
    if (frame.x == 0 && frame.y == 0) return PlacedBy::Unknown;
    const bool isInsideThere = frame.x > 0 ? x == opened.x : y == opened.y;
    return isInsideThere ? PlacedBy::Inside : PlacedBy::Frame;
}

SDL_Point Window::WayToPosition() const {
    return placedBy == PlacedBy::Inside ? SDL_Point{} : FrameOf(window);
}

std::optional<Window::Place> Window::CurrentPlace() {
    const Uint32 flags = SDL_GetWindowFlags(window);
    if (flags & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN | SDL_WINDOW_FULLSCREEN)) return {};
    Place place{.isMaximized = (flags & SDL_WINDOW_MAXIMIZED) != 0};
    if (!place.isMaximized && FillsScreen(window)) return {};
    if (placedBy == PlacedBy::Unknown && !place.isMaximized) placedBy = FindPlacedBy(window, opened);
    SDL_GetWindowPosition(window, &place.x, &place.y);
    SDL_GetWindowSize(window, &place.width, &place.height);
    const SDL_Point way = WayToPosition();
    place.x -= way.x;
    place.y -= way.y;
    return place;
}

// On a low screen all of it has to be seen.
void Window::SetLeastSize(const Place& place) {
    if (leastWidth > 0) SDL_SetWindowMinimumSize(window, leastWidth, std::min(leastHeight, place.height));
}

void Window::SetPlace(const Place& place) {
    SetLeastSize(place);
    const SDL_Point way = WayToPosition();
    SDL_SetWindowSize(window, place.width, place.height);
    SDL_SetWindowPosition(window, place.x + way.x, place.y + way.y);
}

// ---- opening

static void SetIcon(SDL_Window* window, const ImageData& image) {
    std::vector<std::uint8_t> pixels = StraightPixels(image);
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> icon(
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), image.width, image.height, 32, image.width * 4,
                                           SDL_PIXELFORMAT_RGBA32),
        SDL_FreeSurface);
    if (icon) SDL_SetWindowIcon(window, icon.get());
}

// `card`: see Open.
static bool StartVideo(const Window::Options& options, const char* card) {
    const bool isDriverChosen = std::getenv("SDL_VIDEODRIVER") != nullptr;
    if (options.hidden) {
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // Ctrl+C would be an event that nobody reads
        if (!isDriverChosen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint("SDL_HINT_EGL_DEVICE", card); // that is really its name
    }
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str()); // as the desktop's settings and mixers list it
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0"); // would end the whole desktop's effects
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return false;
    // Where no display answers, this one still would, and the player would see nothing.
    const bool isInvisible = std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen";
    if (options.hidden || isDriverChosen || !isInvisible) return true;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_SetError("only an invisible one");
    return false;
}

static void SetGraphicsAttributes(bool isEmbedded) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, isEmbedded ? 0 : 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK,
                        isEmbedded ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // all is drawn into render targets
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
}

std::unique_ptr<Window> Window::Open(const Options& options, std::string& error) {
    std::unique_ptr<Window> window = OpenOn(nullptr, options, error);
    if (window || !options.hidden) return window;
    // Without a display, any other graphics card will do, by its place in the list. The last is the
    // processor.
    std::string ignored;
    for (const char* card : {"1", "2", "3", "4", "5", "6", "7"})
        if (auto other = OpenOn(card, options, ignored)) return other;
    return nullptr;
}

std::unique_ptr<Window> Window::OpenOn(const char* card, const Options& options, std::string& error) {
    if (HasGraphics()) {
        error = "a window is open already";
        return nullptr;
    }
    SDL_SetMainReady();
    if (!StartVideo(options, card)) {
        error = Concat("No display was found (", SDL_GetError(), ").");
        return nullptr;
    }
    SetGraphicsAttributes(options.embedded);
    std::unique_ptr<Window> result(new Window);
    result->Create(options);
    if (!result->context) {
        error = Concat("This machine's graphics can't run the game: OpenGL 3.3 is needed (", SDL_GetError(),
                       ").");
        return nullptr;
    }
    SDL_GL_SetSwapInterval(options.hidden ? 0 : 1);
    graphics = FindGraphics();
    LogInfo("graphics: ", reinterpret_cast<const char*>(glGetString(GL_RENDERER)), ", ",
            reinterpret_cast<const char*>(glGetString(GL_VERSION)));
    return result;
}

// Without a context if that is impossible.
void Window::Create(const Options& options) {
    opened = {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width, options.height};
    if (options.findPlace) opened = options.findPlace();
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI |
                         (options.hidden ? SDL_WINDOW_HIDDEN : SDL_WINDOW_RESIZABLE);
    window = SDL_CreateWindow(options.title.c_str(), opened.x, opened.y, opened.width, opened.height, flags);
    if (!window) return;
    leastWidth = options.leastWidth;
    leastHeight = options.leastHeight;
    SetLeastSize(opened);
    if (!options.icon.IsEmpty()) SetIcon(window, options.icon);
    context = SDL_GL_CreateContext(window);
    SDL_PumpEvents();
    placedBy = FindPlacedBy(window, opened);
    // Not from the beginning: some window managers then forget its frame, and restore it beside its place.
    if (opened.isMaximized) SDL_MaximizeWindow(window);
}

Window::~Window() {
    if (context) {
        gl::EndContext(); // while HasGraphics still holds, as what ends deletes its things then
        SDL_GL_DeleteContext(context);
        graphics = Graphics::None;
    }
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

// ---- the picture

static Vec2 PixelsOf(SDL_Window* window) {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    return {float(width), float(height)};
}

// As large as the window, unless the processor would draw for too long.
static Vec2 PictureSize(SDL_Window* window) {
    constexpr float kMostPixels = 1920 * 1200;
    const Vec2 all = PixelsOf(window);
    if (HasFastGraphics()) return all;
    return all * std::min(1.f, std::sqrt(kMostPixels / std::max(all.x * all.y, 1.f)));
}

int Window::Width() const { return int(PictureSize(window).x); }
int Window::Height() const { return int(PictureSize(window).y); }

void Window::Present(RenderTarget& picture) {
    picture.BindForReading();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // Pictures start with the top row, the window with the bottom one.
    const Vec2 all = PixelsOf(window);
    glBlitFramebuffer(0, 0, picture.Width(), picture.Height(), 0, int(all.y), int(all.x), 0,
                      GL_COLOR_BUFFER_BIT, GL_LINEAR);
    SDL_GL_SwapWindow(window);
}

}
