// The sound device. It may go and come: a lost one is opened anew, and until then the sound goes on unheard.
#pragma once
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

    // Looks after the device: to be called often while anything plays, always on the same thread.
    void Serve(bool pause);

private:
    using Time = std::chrono::steady_clock::time_point;

    void Open();
    void Close();
    void PlayToNobody(Time now);

    const Mix mix;
    std::uint32_t device = 0;
    bool hasWorked = false, isPaused = false;
    Time served, tried;
};

}
