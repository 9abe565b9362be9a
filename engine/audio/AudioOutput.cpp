#include "engine/audio/AudioOutput.h"

#include "engine/base/Log.h"

#include <SDL.h>
#include <algorithm>
#include <thread>
#include <vector>

namespace engine {

using namespace std::chrono_literals;

AudioOutput::~AudioOutput() {
    constexpr auto kLongest = 150ms;
    isQuiet = true;
    for (const Time end = std::chrono::steady_clock::now() + kLongest;
         device && !isPaused && level > 0 && std::chrono::steady_clock::now() < end;)
        std::this_thread::sleep_for(5ms);
    Close();
    SDL_AudioQuit();
}

void AudioOutput::Serve(bool pause) {
    constexpr auto kTryAgain = 2s, kStandstill = 2s;
    const Time now = std::chrono::steady_clock::now();
    // Over SDL 3, the device of a sound server that has gone may only stand still. Up to the last look, since
    // the whole game may have stood still from then on.
    if (device && (SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED ||
                   (!isPaused && served - asked.load() > kStandstill))) {
        LogWarning("The sound device is gone");
        Close();
    }
    if (!device && now - tried > kTryAgain) {
        tried = now;
        Open();
    }
    isQuiet = pause;
    const bool rests = pause && (!device || level == 0);
    if (device && isPaused != rests) {
        asked = std::chrono::steady_clock::now(); // opening it may have taken long
        SDL_PauseAudioDevice(device, rests);
    }
    isPaused = rests;
    if (!device && !isPaused) PlayToNobody(now);
    served = now;
}

void AudioOutput::Open() {
    // A sound server that starts again is waited for: whatever else leads to the loudspeakers would take them
    // from it.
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
    isPaused = true;
    hasWorked |= device != 0;
}

void AudioOutput::Close() {
    if (device) SDL_CloseAudioDevice(device);
    device = 0;
}

void AudioOutput::Fill(std::int16_t* samples, int frames) {
    constexpr float kStep = 1 / (0.03f * kRate); // fades in 30 ms
    asked = std::chrono::steady_clock::now();
    const float to = isQuiet ? 0 : 1;
    float now = level;
    if (now == 0 && to == 0) return void(std::fill_n(samples, frames * kChannels, std::int16_t(0)));
    mix(samples, frames);
    for (int i = 0; i < frames && (now != to || to == 0); i++) {
        now = std::clamp(to, now - kStep, now + kStep);
        for (int channel = 0; channel < kChannels; channel++, samples++)
            *samples = std::int16_t(float(*samples) * now);
    }
    level = now;
}

void AudioOutput::PlayToNobody(Time now) {
    constexpr std::chrono::duration<double> kMost = 500ms;
    const double seconds = std::min<std::chrono::duration<double>>(now - served, kMost).count();
    std::vector<std::int16_t> unheard(std::size_t(seconds * kRate) * kChannels);
    mix(unheard.data(), int(unheard.size() / kChannels));
}

}
