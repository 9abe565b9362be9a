// Newer systems have SDL 2 as a layer over SDL 3.
#pragma once
#include <SDL.h>

inline bool IsOverSdl3() {
    constexpr int kFirst = 50; // of such versions
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= kFirst;
}
