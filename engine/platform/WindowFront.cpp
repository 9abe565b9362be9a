#include "engine/platform/WindowFront.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace engine {

#ifdef SDL_VIDEO_DRIVER_X11

namespace {

template <class Function> Function* Find(const char* name) {
    static void* const library = SDL_LoadObject("libX11.so.6"); // which SDL uses too
    return library ? reinterpret_cast<Function*>(SDL_LoadFunction(library, name)) : nullptr;
}

// The display's functions that SDL doesn't offer.
struct Xlib {
    decltype(XInternAtom)* name = Find<decltype(XInternAtom)>("XInternAtom");
    decltype(XGetWindowProperty)* read = Find<decltype(XGetWindowProperty)>("XGetWindowProperty");
    decltype(XFree)* free = Find<decltype(XFree)>("XFree");
    decltype(XMapRaised)* show = Find<decltype(XMapRaised)>("XMapRaised");
    decltype(XSendEvent)* send = Find<decltype(XSendEvent)>("XSendEvent");
    decltype(XFlush)* flush = Find<decltype(XFlush)>("XFlush");
    explicit operator bool() const { return name && read && free && show && send && flush; }

    // What the window manager tells under this name about the whole display; nothing without one.
    std::optional<long> ReadProperty(Display* display, const char* property) const {
        Atom type = None;
        int format = 0;
        unsigned long size = 0, left = 0;
        unsigned char* value = nullptr;
        read(display, DefaultRootWindow(display), name(display, property, False), 0, 1, False,
             AnyPropertyType, &type, &format, &size, &left, &value);
        if (!value) return std::nullopt;
        const bool isNumber = format == 32 && size == 1;
        const long number = isNumber ? *reinterpret_cast<const long*>(value) : 0;
        free(value);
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
    const auto root = DefaultRootWindow(display);
    const auto here = x.ReadProperty(display, "_NET_CURRENT_DESKTOP");
    if (!here) return false;

    const auto send = [&](const char* message, long first, long second) {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = info->info.x11.window;
        event.xclient.message_type = x.name(display, message, False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = first;
        event.xclient.data.l[1] = second;
        x.send(display, root, False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
    };
    constexpr long kTaskBar = 2;
    send("_NET_WM_DESKTOP", *here, kTaskBar);
    x.show(display, info->info.x11.window);
    send("_NET_ACTIVE_WINDOW", kTaskBar, CurrentTime);
    x.flush(display);
    return true;
}

bool HasWindowManager(SDL_Window* window) {
    const auto info = FindX11(window);
    return !info || X11().ReadProperty(info->info.x11.display, "_NET_SUPPORTING_WM_CHECK");
}

#else
static bool AskWindowManager(SDL_Window*) { return false; }
bool HasWindowManager(SDL_Window*) { return true; }
#endif

void BringToFront(SDL_Window* window) {
    if (AskWindowManager(window)) return;
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
}

}
