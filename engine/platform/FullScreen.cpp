#include "engine/platform/FullScreen.h"

#include "engine/platform/Desktop.h"
#include "engine/render/Window.h"

#include <SDL.h>

namespace engine {

bool IsForFullScreen(const SDL_Keysym& key) {
    const bool isAlt = key.mod & KMOD_ALT;
    return isAlt ? key.sym == SDLK_RETURN : key.sym == SDLK_F11;
}

// SDL asks the window manager for a full screen, and believes to have it where there is none to ask.
static void SwitchAlone(Window& window) {
    static std::optional<Window::Place> former;                       // to go back to
    const std::optional<Window::Place> place = window.CurrentPlace(); // none while it fills its screen
    SDL_Rect screen{};
    const int display = SDL_GetWindowDisplayIndex(window.Native());
    if (place && SDL_GetDisplayBounds(display, &screen) == 0) {
        former = place;
        window.SetPlace({screen.x, screen.y, screen.w, screen.h});
    } else if (former) {
        const Window::Place back = *former;
        former.reset();
        window.SetPlace(back);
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
