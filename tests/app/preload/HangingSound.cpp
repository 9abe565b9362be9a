// Loaded into the game: its sound server hangs, which SDL waits for when the device is closed.
#include <cstdint>
#include <unistd.h>

extern "C" void SDL_CloseAudioDevice(std::uint32_t) {
    while (true) pause();
}
