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
        voice.isPlaying = !isLeftOut || voice.loops; // without sound, it ends at once, unless it never would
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
        constexpr ALCint kMix[] = {ALC_FORMAT_CHANNELS_SOFT,
                                   ALC_STEREO_SOFT,
                                   ALC_FORMAT_TYPE_SOFT,
                                   ALC_SHORT_SOFT,
                                   ALC_FREQUENCY,
                                   AudioOutput::kRate,
                                   ALC_OUTPUT_LIMITER_SOFT, // never clips
                                   ALC_TRUE,
                                   0};
        context = device ? alcCreateContext(device, kMix) : nullptr;
        if (!context || !alcMakeContextCurrent(context)) LogError("Sound can't be started");
    }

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
            const std::shared_ptr<AudioClip> clip = WaitForWork(stop, output, playing);
            output.Serve(isPaused);
            DeleteFadedSources();
            if (clip) clip->Decode();
            for (auto& voice : playing)
                if (!RunGuarded("sound", [&] { voice->Serve(); })) voice->isPlaying = false;
        }
    }

    // Until there is something to do, or for one step while anything plays. Finds out what plays now, and
    // gives the next clip to decode, if any.
    std::shared_ptr<AudioClip> WaitForWork(const std::stop_token& stop, const AudioOutput& output,
                                           std::vector<std::shared_ptr<AudioVoice>>& playing) {
        constexpr std::chrono::milliseconds kStep{20};
        std::unique_lock lock(mutex);
        const auto isWoken = [this] { return isAwake; };
        if (playing.empty() && !AreSourcesFading() && output.IsSettled())
            changed.wait(lock, stop, isWoken);
        else
            changed.wait_for(lock, stop, kStep, isWoken);

        std::erase_if(voices, [](auto& voice) { return voice.expired(); });
        playing.clear();
        for (auto& weak : voices) {
            auto voice = weak.lock();
            if (voice && voice->isPlaying) playing.push_back(std::move(voice));
        }
        std::shared_ptr<AudioClip> clip;
        if (!undecoded.empty()) {
            clip = std::move(undecoded.front());
            undecoded.pop_front();
        }
        isAwake = !undecoded.empty();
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

void AudioSource::SetLoop(bool loop) {
    std::lock_guard lock(voice->mutex);
    voice->loops = loop;
    voice->Apply();
}

bool AudioSource::Loops() const { return voice->loops; }

float AudioSource::Volume() const { return voice->volume; }

void AudioSource::SetVolume(float volume) {
    if (volume == voice->volume) return; // often; then this needn't wait for the audio thread
    std::lock_guard lock(voice->mutex);
    voice->volume = volume;
    voice->Apply();
}

void AudioSource::SetPitch(float pitch) {
    std::lock_guard lock(voice->mutex);
    voice->pitch = pitch;
    voice->Apply();
}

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

bool AudioSource::IsPlaying() const { return voice->isPlaying; }

}
