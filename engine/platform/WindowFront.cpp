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
};

}

// As the task bar does. SDL asks as a program that comes unbidden, which window managers may refuse; and it
// waits for the window, for ever when that is on another workspace. False without a window manager.
static bool AskWindowManager(SDL_Window* window) {
    static const Xlib x;
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!x || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return false;
    Display* display = info.info.x11.display;
    const auto root = DefaultRootWindow(display);

    Atom type = None;
    int format = 0;
    unsigned long size = 0, left = 0;
    unsigned char* workspace = nullptr;
    x.read(display, root, x.name(display, "_NET_CURRENT_DESKTOP", False), 0, 1, False, AnyPropertyType, &type,
           &format, &size, &left, &workspace);
    if (!workspace) return false;
    const long here = format == 32 && size == 1 ? *reinterpret_cast<const long*>(workspace) : 0;
    x.free(workspace);

    const auto ask = [&](const char* what, long first, long second) {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = info.info.x11.window;
        event.xclient.message_type = x.name(display, what, False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = first;
        event.xclient.data.l[1] = second;
        x.send(display, root, False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
    };
    constexpr long kTaskBar = 2;
    ask("_NET_WM_DESKTOP", here, kTaskBar);
    x.show(display, info.info.x11.window);
    ask("_NET_ACTIVE_WINDOW", kTaskBar, CurrentTime);
    x.flush(display);
    return true;
}

#else
static bool AskWindowManager(SDL_Window*) { return false; }
#endif

void BringToFront(SDL_Window* window) {
    if (AskWindowManager(window)) return;
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
}

}
