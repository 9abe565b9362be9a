#include "engine/audio/Audio.h"

#include "engine/assets/Assets.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioVoice.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>
#include <condition_variable>
#include <cstdlib>
#include <deque>

namespace engine {

namespace {

// OpenAL only mixes. Where it looks for a device of its own, it may complain that there is none. This is set
// before any other thread begins, as the environment has to be.
[[maybe_unused]] const int withoutDevice = setenv("ALSOFT_DRIVERS", "null", 1);

bool isLeftOut = false; // see LeaveOutAudio

// The audio thread, and what it is asked for.
class AudioSystem {
public:
    static AudioSystem& Get() {
        static AudioSystem system;
        return system;
    }
    // Sources and clips may outlive it: without a context, OpenAL leaves their calls undone.
    ~AudioSystem() {
        if (!thread.joinable()) return;
        thread.request_stop();
        thread.join();
        clips.clear();
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(device);
    }

    void Add(std::shared_ptr<AudioClip> clip) {
        std::lock_guard lock(mutex);
        undecoded.push_back(std::move(clip));
        Wake();
    }
    void Add(const std::shared_ptr<AudioVoice>& voice) {
        std::lock_guard lock(mutex);
        voices.push_back(voice);
    }
    void Play(AudioVoice& voice) {
        std::lock_guard lock(mutex);
        const bool endsAtOnce = isLeftOut && !voice.loops; // music "plays" on until it is stopped
        if (!endsAtOnce) voice.state = AudioVoice::State::Waiting;
        Wake();
    }
    void Pause(bool pause) {
        std::lock_guard lock(mutex);
        isPaused = pause;
        Wake();
    }

    // Of the package. Null: there is no such file. Main thread.
    std::map<std::string, std::shared_ptr<AudioClip>, std::less<>> clips;

private:
    // Mixes for whatever device there is, so that it outlives each.
    void Open() {
        device = alcLoopbackOpenDeviceSOFT(nullptr);
        // Each property and its value. The limiter keeps the sum from clipping.
        constexpr ALCint kMix[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                   ALC_SHORT_SOFT,           ALC_FREQUENCY,   AudioOutput::kRate,
                                   ALC_OUTPUT_LIMITER_SOFT,  ALC_TRUE,        0};
        context = device ? alcCreateContext(device, kMix) : nullptr;
        if (!context || !alcMakeContextCurrent(context)) LogError("Sound can't be started");
    }

    // With the mutex locked.
    void Wake() {
        if (isLeftOut) return;
        if (!thread.joinable()) thread = std::jthread([this](std::stop_token stop) { Work(stop); });
        isAwake = true;
        changed.notify_one();
    }

    void Work(std::stop_token stop) {
        Open();
        AudioOutput output([this](std::int16_t* samples, int frames) {
            const MixCount count;
            alcRenderSamplesSOFT(device, samples, frames);
        });
        std::vector<std::shared_ptr<AudioVoice>> playing;
        while (!stop.stop_requested()) {
            const bool isSilent = playing.empty() && !AreSourcesFading() && output.IsSettled();
            std::unique_lock lock(mutex);
            WaitForWork(lock, stop, isSilent);
            playing = FindPlaying();
            const std::shared_ptr<AudioClip> clip = TakeUndecoded();
            lock.unlock();

            output.Serve(isPaused);
            DeleteFadedSources();
            if (clip) clip->Decode();
            for (auto& voice : playing)
                if (!RunGuarded("sound", [&] { voice->Serve(); })) voice->state = AudioVoice::State::Silent;
        }
    }

    // While anything is heard, only for one step.
    void WaitForWork(std::unique_lock<std::mutex>& lock, const std::stop_token& stop, bool isSilent) {
        constexpr std::chrono::milliseconds kStep{20};
        const auto isWoken = [this] { return isAwake; };
        if (isSilent)
            changed.wait(lock, stop, isWoken);
        else
            changed.wait_for(lock, stop, kStep, isWoken);
        isAwake = false;
    }
    std::vector<std::shared_ptr<AudioVoice>> FindPlaying() {
        std::erase_if(voices, [](auto& voice) { return voice.expired(); });
        std::vector<std::shared_ptr<AudioVoice>> playing;
        for (auto& weak : voices) {
            auto voice = weak.lock();
            if (voice && voice->IsPlaying()) playing.push_back(std::move(voice));
        }
        return playing;
    }
    std::shared_ptr<AudioClip> TakeUndecoded() { // null: there is none
        if (undecoded.empty()) return nullptr;
        std::shared_ptr<AudioClip> clip = std::move(undecoded.front());
        undecoded.pop_front();
        isAwake = !undecoded.empty(); // the rest has its turn in the next round
        return clip;
    }

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::atomic<bool> isPaused = false;

    std::mutex mutex; // of the following
    std::condition_variable_any changed;
    bool isAwake = false; // there is something to do
    std::deque<std::shared_ptr<AudioClip>> undecoded;
    std::vector<std::weak_ptr<AudioVoice>> voices; // of all AudioSources
    std::jthread thread;                           // begins with the first sound
};

}

std::shared_ptr<AudioClip> LoadClip(std::string_view name) {
    auto& clips = AudioSystem::Get().clips;
    const auto found = clips.find(name);
    if (found != clips.end()) return found->second;
    const std::filesystem::path path = Assets::PackageFolder() / Concat(name, ".ogg");
    std::error_code none;
    std::shared_ptr<AudioClip> clip;
    if (std::filesystem::is_regular_file(path, none)) {
        clip = std::make_shared<AudioClip>(std::string(name), path);
        AudioSystem::Get().Add(clip);
    } else {
        LogError("No sound is called ", name);
    }
    clips[std::string(name)] = clip;
    return clip;
}

std::shared_ptr<AudioClip> MakeClip(std::string name, std::string oggFile) {
    auto clip = std::make_shared<AudioClip>(std::move(name), std::move(oggFile));
    AudioSystem::Get().Add(clip);
    return clip;
}

void LeaveOutAudio(bool leaveOut) { isLeftOut = leaveOut; }

void PauseAudio(bool paused) { AudioSystem::Get().Pause(paused); }

AudioSource::AudioSource() : voice(std::make_shared<AudioVoice>()) { AudioSystem::Get().Add(voice); }

AudioSource::~AudioSource() { Stop(); }

void AudioSource::SetClip(std::shared_ptr<AudioClip> clip) {
    std::lock_guard lock(voice->mutex);
    voice->Halt();
    voice->clip = std::move(clip);
}

void AudioSource::SetLoop(bool loop) { voice->Change(voice->loops, loop); }
bool AudioSource::Loops() const { return voice->loops; }
float AudioSource::Volume() const { return voice->volume; }

void AudioSource::SetVolume(float volume) {
    if (volume == voice->volume) return; // often; then this needn't wait for the audio thread
    voice->Change(voice->volume, volume);
}

void AudioSource::SetPitch(float pitch) { voice->Change(voice->pitch, pitch); }

void AudioSource::Hold(bool hold) {
    if (hold == voice->isHeld) return;
    std::lock_guard lock(voice->mutex);
    voice->isHeld = hold;
}

void AudioSource::Play() {
    Stop();
    if (voice->clip) AudioSystem::Get().Play(*voice);
}

void AudioSource::Stop() {
    std::lock_guard lock(voice->mutex);
    voice->Halt();
}

bool AudioSource::IsPlaying() const { return voice->IsPlaying(); }

}
