// Newer systems have SDL 2 as a layer over SDL 3, where some things can't be tested.
#pragma once
#include <SDL.h>

inline bool IsOverSdl3() {
    constexpr int kFirstPatch = 50; // 2.32.50, say; SDL 2 itself stays below
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= kFirstPatch;
}
