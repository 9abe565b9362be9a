#include "engine/audio/AudioOutput.h"

#include "engine/base/Log.h"

#include <SDL.h>
#include <algorithm>
#include <thread>
#include <vector>

namespace engine {

using namespace std::chrono_literals;

AudioOutput::~AudioOutput() {
    wantsSilence = true;
    const Time latest = std::chrono::steady_clock::now() + 150ms;
    while (device && !isDevicePaused && level > 0 && std::chrono::steady_clock::now() < latest)
        std::this_thread::sleep_for(5ms);
    Close();
    SDL_AudioQuit();
}

bool AudioOutput::IsDeviceGone() const {
    constexpr auto kStandstill = 2s;
    // Over SDL 3, the device of a sound server that has gone may only stand still. What counts is the time up
    // to the last call of Serve, since the whole game may have stood still from then on.
    const bool standsStill = !isDevicePaused && lastServed - lastAsked.load() > kStandstill;
    return standsStill || SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED;
}

void AudioOutput::Serve(bool pause) {
    constexpr auto kTryAgain = 2s;
    const Time now = std::chrono::steady_clock::now();
    if (device && IsDeviceGone()) {
        LogWarning("The sound device is gone");
        Close();
    }
    if (!device && now - lastTried > kTryAgain) {
        lastTried = now;
        Open();
    }
    wantsSilence = pause;
    PauseDevice(pause && (!device || level == 0)); // once it has faded out
    if (!device && !isDevicePaused) PlayToNobody(now);
    lastServed = now;
}

void AudioOutput::PauseDevice(bool pause) {
    if (device && isDevicePaused != pause) {
        lastAsked = std::chrono::steady_clock::now(); // opening it may have taken long
        SDL_PauseAudioDevice(device, pause);
    }
    isDevicePaused = pause;
}

void AudioOutput::Open() {
    // SDL chooses its way to the loudspeakers only until a device has worked. Later, this waits for a sound
    // server that starts again: another way would take the loudspeakers from it.
    if (!hasWorked && SDL_AudioInit(nullptr) != 0) return;
    if (SDL_GetNumAudioDevices(false) == 0) return;
    constexpr Uint16 kFrames = 2048; // at once: with half of it, a busy machine stutters
    SDL_AudioSpec wanted{};
    wanted.freq = kRate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = kChannels;
    wanted.samples = kFrames;
    wanted.userdata = this;
    wanted.callback = [](void* self, Uint8* bytes, int count) {
        static_cast<AudioOutput*>(self)->Fill(reinterpret_cast<std::int16_t*>(bytes),
                                              count / int(kChannels * sizeof(std::int16_t)));
    };
    // Without a name it is the one that the system prefers, also when that changes.
    device = SDL_OpenAudioDevice(nullptr, false, &wanted, nullptr, 0);
    isDevicePaused = true; // as devices are when they are opened
    if (device) hasWorked = true;
}

void AudioOutput::Close() {
    if (device) SDL_CloseAudioDevice(device);
    device = 0;
}

void AudioOutput::Fill(std::int16_t* samples, int frames) {
    constexpr float kStep = 1 / (0.03f * kRate); // for each frame: fades in 30 ms
    lastAsked = std::chrono::steady_clock::now();
    const float to = wantsSilence ? 0 : 1;
    float now = level;
    if (now == 0 && to == 0) {
        std::fill_n(samples, frames * kChannels, std::int16_t(0));
        return;
    }
    mix(samples, frames);
    for (int i = 0; i < frames; i++) {
        const bool isAsMixed = now == to && to == 1;
        if (isAsMixed) break;
        now = std::clamp(to, now - kStep, now + kStep);
        for (int channel = 0; channel < kChannels; channel++, samples++)
            *samples = std::int16_t(float(*samples) * now);
    }
    level = now;
}

// Mixes as much as a device would have asked for, so that sounds come to their end.
void AudioOutput::PlayToNobody(Time now) {
    constexpr std::chrono::duration<double> kMost = 500ms;
    const double seconds = std::min<std::chrono::duration<double>>(now - lastServed, kMost).count();
    std::vector<std::int16_t> unheard(std::size_t(seconds * kRate) * kChannels);
    mix(unheard.data(), int(unheard.size() / kChannels));
}

}
