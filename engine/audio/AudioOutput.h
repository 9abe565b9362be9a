// The sound device. It may go and come: a lost one is opened anew, and until then the sound goes on unheard.
#pragma once
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>

namespace engine {

class AudioOutput {
public:
    static constexpr int kRate = 44100, kChannels = 2;
    using Mix = std::function<void(std::int16_t* samples, int frames)>;

    // `mix` makes the sound that comes next: on a thread of the device's own or, without a device, on that of
    // Serve.
    explicit AudioOutput(Mix mix) : mix(std::move(mix)) {}
    ~AudioOutput();
    AudioOutput(const AudioOutput&) = delete;

    // Looks after the device: to be called often while anything plays, or while it isn't settled, and always
    // on the same thread. A pause fades the sound out, later back in; so does the end.
    void Serve(bool pause);
    bool IsSettled() const { return !device || isDevicePaused == wantsSilence; }

private:
    using Time = std::chrono::steady_clock::time_point;

    bool IsDeviceGone() const; // of the one that is open
    void Open();
    void Close();
    void PauseDevice(bool pause); // or what is mixed without one
    void PlayToNobody(Time now);
    void Fill(std::int16_t* samples, int frames); // on the device's thread

    std::uint32_t device = 0;    // 0: none is open
    bool hasWorked = false;      // there was a device
    bool isDevicePaused = false; // without one: nothing is mixed
    Time lastServed, lastTried;  // when Serve was called, and tried to open a device

    // ---- also for the device's thread
    const Mix mix;
    std::atomic<bool> wantsSilence = false; // all sound is to fade out, or has
    std::atomic<float> level = 1;           // how loud all of it is
    std::atomic<Time> lastAsked;            // by the device, for the sound that comes next
};

}
