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

struct Xlib {
    decltype(XInternAtom)* name = Find<decltype(XInternAtom)>("XInternAtom");
    decltype(XGetWindowProperty)* read = Find<decltype(XGetWindowProperty)>("XGetWindowProperty");
    decltype(XFree)* free = Find<decltype(XFree)>("XFree");
    decltype(XMapRaised)* show = Find<decltype(XMapRaised)>("XMapRaised");
    decltype(XSendEvent)* send = Find<decltype(XSendEvent)>("XSendEvent");
    decltype(XFlush)* flush = Find<decltype(XFlush)>("XFlush");
    explicit operator bool() const { return name && read && free && show && send && flush; }

    // What window managers say of all windows; none without one.
    std::optional<long> Told(Display* display, const char* what) const {
        Atom type = None;
        int format = 0;
        unsigned long size = 0, left = 0;
        unsigned char* value = nullptr;
        read(display, DefaultRootWindow(display), name(display, what, False), 0, 1, False, AnyPropertyType,
             &type, &format, &size, &left, &value);
        if (!value) return {};
        const long told = format == 32 && size == 1 ? *reinterpret_cast<const long*>(value) : 0;
        free(value);
        return told;
    }
};
const Xlib& X11() {
    static const Xlib x;
    return x;
}

std::optional<SDL_SysWMinfo> FindX11(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!X11() || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return {};
    return info;
}

}

// As the task bar does. SDL asks as a program that comes unbidden, which window managers may refuse; and it
// waits for the window, for ever when that is on another workspace. False without a window manager.
static bool AskWindowManager(SDL_Window* window) {
    const auto info = FindX11(window);
    if (!info) return false;
    const Xlib& x = X11();
    Display* display = info->info.x11.display;
    const auto root = DefaultRootWindow(display);
    const auto here = x.Told(display, "_NET_CURRENT_DESKTOP");
    if (!here) return false;

    const auto ask = [&](const char* what, long first, long second) {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = info->info.x11.window;
        event.xclient.message_type = x.name(display, what, False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = first;
        event.xclient.data.l[1] = second;
        x.send(display, root, False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
    };
    constexpr long kTaskBar = 2;
    ask("_NET_WM_DESKTOP", *here, kTaskBar);
    x.show(display, info->info.x11.window);
    ask("_NET_ACTIVE_WINDOW", kTaskBar, CurrentTime);
    x.flush(display);
    return true;
}

bool HasWindowManager(SDL_Window* window) {
    const auto info = FindX11(window);
    return !info || X11().Told(info->info.x11.display, "_NET_SUPPORTING_WM_CHECK");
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
