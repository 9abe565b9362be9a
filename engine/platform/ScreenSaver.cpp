#include "engine/platform/ScreenSaver.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace engine {

// On desktops that don't answer on D-Bus, SDL asks the display instead, and never takes that back.
static void AllowOnDisplay(SDL_Window* window) {
#ifdef SDL_VIDEO_DRIVER_X11
    using IsThere = Bool (*)(Display*, int*, int*);
    using Suspend = void (*)(Display*, Bool);
    static void* const library = SDL_LoadObject("libXss.so.1"); // which SDL uses too
    const auto find = [](const char* name) { return library ? SDL_LoadFunction(library, name) : nullptr; };
    static const auto isThere = reinterpret_cast<IsThere>(find("XScreenSaverQueryExtension"));
    static const auto suspend = reinterpret_cast<Suspend>(find("XScreenSaverSuspend"));
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!isThere || !suspend || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11)
        return;
    Display* display = info.info.x11.display;
    int events = 0, errors = 0;
    const bool isKnown = isThere(display, &events, &errors); // else the next call complains on the terminal
    if (isKnown) suspend(display, False);
#endif
}

void AllowScreenSaver(SDL_Window* window, bool allowed) {
    const bool wasAllowed = SDL_IsScreenSaverEnabled() == SDL_TRUE;
    if (allowed == wasAllowed) return;
    if (allowed) {
        SDL_EnableScreenSaver();
        AllowOnDisplay(window);
    } else {
        SDL_DisableScreenSaver();
    }
}

}
