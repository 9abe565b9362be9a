#include "engine/platform/ScreenSaver.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace engine {

// On desktops that don't answer on D-Bus, SDL asks the display instead, and never takes that back.
static void AllowOnDisplay(SDL_Window* window) {
#ifdef SDL_VIDEO_DRIVER_X11
    using Suspend = void (*)(Display*, Bool);
    static void* const library = SDL_LoadObject("libXss.so.1"); // which SDL uses too
    static const auto suspend =
        library ? reinterpret_cast<Suspend>(SDL_LoadFunction(library, "XScreenSaverSuspend")) : nullptr;
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (suspend && SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11)
        suspend(info.info.x11.display, False);
#endif
}

void AllowScreenSaver(SDL_Window* window, bool allowed) {
    if (allowed == (SDL_IsScreenSaverEnabled() == SDL_TRUE)) return;
    if (!allowed) return SDL_DisableScreenSaver();
    SDL_EnableScreenSaver();
    AllowOnDisplay(window);
}

}
