#include "engine/platform/Desktop.h"

#include "engine/render/Window.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace engine {

#ifdef SDL_VIDEO_DRIVER_X11

namespace {

// What SDL doesn't offer, from a library that it uses itself. Null where that is missing.
template <class Function> Function* Find(const char* name, const char* library = "libX11.so.6") {
    void* const loaded = SDL_LoadObject(library); // once, however often it is asked
    return loaded ? reinterpret_cast<Function*>(SDL_LoadFunction(loaded, name)) : nullptr;
}

struct Xlib {
    decltype(XInternAtom)* internAtom = Find<decltype(XInternAtom)>("XInternAtom");
    decltype(XGetWindowProperty)* getProperty = Find<decltype(XGetWindowProperty)>("XGetWindowProperty");
    decltype(XFree)* xFree = Find<decltype(XFree)>("XFree");
    decltype(XMapRaised)* mapRaised = Find<decltype(XMapRaised)>("XMapRaised");
    decltype(XSendEvent)* sendEvent = Find<decltype(XSendEvent)>("XSendEvent");
    decltype(XFlush)* flush = Find<decltype(XFlush)>("XFlush");
    explicit operator bool() const {
        return internAtom && getProperty && xFree && mapRaised && sendEvent && flush;
    }

    // What the window manager tells under this name about the whole display; nothing without one.
    std::optional<long> ReadProperty(Display* display, const char* property) const {
        Atom type = None;
        int format = 0;
        unsigned long size = 0, left = 0;
        unsigned char* value = nullptr;
        getProperty(display, DefaultRootWindow(display), internAtom(display, property, False), 0, 1, False,
                    AnyPropertyType, &type, &format, &size, &left, &value);
        if (!value) return std::nullopt;
        const bool isNumber = format == 32 && size == 1;
        const long number = isNumber ? *reinterpret_cast<const long*>(value) : 0;
        xFree(value);
        return number;
    }
};

const Xlib& X11() {
    static const Xlib x;
    return x;
}

// Nothing on other displays.
std::optional<SDL_SysWMinfo> FindX11(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!X11() || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return std::nullopt;
    return info;
}

}

// Asks as the task bar does, and gives false without a window manager. SDL asks as a program that comes
// unbidden, which may be refused, and waits for the window, for ever when that is on another workspace.
static bool AskWindowManager(SDL_Window* window) {
    const auto info = FindX11(window);
    if (!info) return false;
    const Xlib& x = X11();
    Display* display = info->info.x11.display;
    const auto here = x.ReadProperty(display, "_NET_CURRENT_DESKTOP");
    if (!here) return false;

    const auto send = [&](const char* message, long first, long second) {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = info->info.x11.window;
        event.xclient.message_type = x.internAtom(display, message, False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = first;
        event.xclient.data.l[1] = second;
        x.sendEvent(display, DefaultRootWindow(display), False,
                    SubstructureNotifyMask | SubstructureRedirectMask, &event);
    };
    constexpr long kTaskBar = 2;
    send("_NET_WM_DESKTOP", *here, kTaskBar);
    x.mapRaised(display, info->info.x11.window);
    send("_NET_ACTIVE_WINDOW", kTaskBar, CurrentTime);
    x.flush(display);
    return true;
}

// Without one, a window has the size and place that the program gives it.
static bool HasWindowManager(SDL_Window* window) {
    const auto info = FindX11(window);
    return !info || X11().ReadProperty(info->info.x11.display, "_NET_SUPPORTING_WM_CHECK");
}

// On desktops that don't answer on D-Bus, SDL asks the display instead, and never takes that back. This does,
// and is harmless where SDL hasn't asked.
static void AllowOnDisplay(SDL_Window* window) {
    static const char* const library = "libXss.so.1";
    static const auto isThere = Find<Bool(Display*, int*, int*)>("XScreenSaverQueryExtension", library);
    static const auto suspend = Find<void(Display*, Bool)>("XScreenSaverSuspend", library);
    const auto info = FindX11(window);
    if (!isThere || !suspend || !info) return;
    Display* display = info->info.x11.display;
    int events = 0, errors = 0;
    const bool isKnown = isThere(display, &events, &errors); // else the next call complains on the terminal
    if (isKnown) suspend(display, False);
}

#else
static bool AskWindowManager(SDL_Window*) { return false; }
static void AllowOnDisplay(SDL_Window*) {}
static bool HasWindowManager(SDL_Window*) { return true; }
#endif

void BringToFront(SDL_Window* window) {
    if (AskWindowManager(window)) return;
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
}

void AllowScreenSaver(SDL_Window* window, bool allowed) {
    const bool wasAllowed = SDL_IsScreenSaverEnabled() == SDL_TRUE;
    if (allowed == wasAllowed) return;
    if (!allowed) return SDL_DisableScreenSaver();
    SDL_EnableScreenSaver();
    AllowOnDisplay(window);
}

// ---- the full screen

bool IsForFullScreen(const SDL_Keysym& key) {
    const bool isAlt = key.mod & KMOD_ALT;
    return isAlt ? key.sym == SDLK_RETURN : key.sym == SDLK_F11;
}

// SDL asks the window manager for a full screen, and believes to have it where there is none to ask.
static void SwitchAlone(Window& window) {
    static std::optional<Window::Place> former; // to go back to
    const auto place = window.CurrentPlace();   // none while it fills its screen
    SDL_Rect screen{};
    const int display = SDL_GetWindowDisplayIndex(window.Native());
    if (place && SDL_GetDisplayBounds(display, &screen) == 0) {
        former = place;
        window.SetPlace({screen.x, screen.y, screen.w, screen.h});
    } else if (former) {
        window.SetPlace(*former);
        former.reset();
    }
}

void SwitchFullScreen(Window& window) {
    static bool wasMaximized = false; // which SDL forgets
    SDL_Window* const native = window.Native();
    if (!HasWindowManager(native)) return SwitchAlone(window);
    const Uint32 flags = SDL_GetWindowFlags(native);
    if (flags & SDL_WINDOW_FULLSCREEN) {
        SDL_SetWindowFullscreen(native, 0);
        if (wasMaximized) SDL_MaximizeWindow(native);
    } else {
        wasMaximized = flags & SDL_WINDOW_MAXIMIZED;
        SDL_SetWindowFullscreen(native, SDL_WINDOW_FULLSCREEN_DESKTOP);
    }
}

}
