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

    // `mix` makes the sound that comes next, on a thread of the device's own.
    explicit AudioOutput(Mix mix) : mix(std::move(mix)) {}
    ~AudioOutput();
    AudioOutput(const AudioOutput&) = delete;

    // Looks after the device: to be called often while anything plays or it isn't settled, always on the same
    // thread. A pause fades the sound out and back in, and so does the end.
    void Serve(bool pause);
    bool IsSettled() const { return !device || isPaused == isQuiet; }

private:
    using Time = std::chrono::steady_clock::time_point;

    void Open();
    void Close();
    void PlayToNobody(Time now);
    void Fill(std::int16_t* samples, int frames); // on the device's thread

    const Mix mix;
    std::uint32_t device = 0;
    bool hasWorked = false, isPaused = false;
    std::atomic<bool> isQuiet = false; // or about to be
    std::atomic<float> level = 1;      // of all sound
    Time served, tried;
    std::atomic<Time> asked; // by the device, for what comes next
};

}
