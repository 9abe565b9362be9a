#include "engine/audio/Audio.h"

#include "engine/assets/Assets.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/Vorbis.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>
#include <atomic>
#include <condition_variable>
#include <cstdlib>
#include <deque>

namespace engine {

namespace {

using Samples = std::vector<std::int16_t>;
using namespace std::chrono_literals;

// OpenAL only mixes. Where it looks for a device of its own, it may complain that there is none.
const int withoutDevice = setenv("ALSOFT_DRIVERS", "null", 1);

constexpr double kLongestInMemory = 10; // seconds; longer clips are decoded while they play
constexpr double kChunkSeconds = 0.2;
constexpr int kChunks = 4;
constexpr auto kPace = 20ms;

ALenum FormatOf(int channels) { return channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16; }

void FillBuffer(ALuint buffer, const VorbisReader& reader, const Samples& samples) {
    alBufferData(buffer, FormatOf(reader.Channels()), samples.data(),
                 ALsizei(samples.size() * sizeof samples[0]), reader.Rate());
}

}

// Filled in by the audio thread, then constant.
class AudioClip {
public:
    AudioClip(std::string name, std::string file) : name(std::move(name)), file(std::move(file)) {}
    AudioClip(std::string name, std::filesystem::path path) : name(std::move(name)), path(std::move(path)) {}
    ~AudioClip() {
        if (buffer) alDeleteBuffers(1, &buffer);
    }

    void Decode() {
        bool isRead = RunGuarded(name.c_str(), [this] {
            if (!path.empty()) file = ReadFile(path).value_or("");
            VorbisReader reader(file);
            isLong = reader.Seconds() > kLongestInMemory;
            if (isLong) return;
            Samples samples;
            reader.Read(samples,
                        std::size_t(kLongestInMemory + 1) * std::size_t(reader.Rate() * reader.Channels()));
            alGenBuffers(1, &buffer);
            FillBuffer(buffer, reader, samples);
        });
        if (!isRead || !isLong) file = {};
        isReady = true;
    }

    const std::string name;
    const std::filesystem::path path; // or nothing
    std::string file;                 // kept for long clips
    ALuint buffer = 0;
    bool isLong = false;
    std::atomic<bool> isReady = false;
};

namespace {

// How much has been mixed. A source that is told to be silent fades out within the next mix, and one that is
// stopped before that ends with a click.
std::atomic<unsigned> mixesBegun = 0, mixesEnded = 0;
bool HasBeenMixedSince(unsigned begun) { return int(mixesEnded - begun) > 0; }

// Sources that were stopped while they were heard, until they have faded out.
class FadingSources {
public:
    void Add(ALuint source, std::span<const ALuint> chunks, std::shared_ptr<AudioClip> clip) {
        std::lock_guard lock(mutex);
        alSourcef(source, AL_GAIN, 0);
        fading.push_back({source, {chunks.begin(), chunks.end()}, std::move(clip), mixesBegun});
    }
    bool AreThere() {
        std::lock_guard lock(mutex);
        return !fading.empty();
    }
    void Serve() {
        std::lock_guard lock(mutex);
        std::erase_if(fading, [](Fading& each) {
            if (!HasBeenMixedSince(each.since)) return false;
            alDeleteSources(1, &each.source);
            alDeleteBuffers(ALsizei(each.chunks.size()), each.chunks.data());
            return true;
        });
    }

private:
    struct Fading {
        ALuint source;
        std::vector<ALuint> chunks;
        std::shared_ptr<AudioClip> clip; // whose buffer it plays
        unsigned since;
    };
    std::mutex mutex;
    std::vector<Fading> fading;
} fadingSources;

}

struct AudioVoice {
    std::mutex mutex;
    std::shared_ptr<AudioClip> clip;
    bool loops = false, isHeld = false;
    float volume = 1, pitch = 1;
    std::atomic<bool> isPlaying = false; // from Play until the end has been heard

    ALuint source = 0;
    bool isStarted = false;
    std::optional<unsigned> hushed;       // since this mix, to be held
    std::unique_ptr<VorbisReader> reader; // of a long clip
    ALuint chunks[kChunks] = {};

    ~AudioVoice() {
        Halt();
        if (source) alDeleteSources(1, &source);
        if (chunks[0]) alDeleteBuffers(kChunks, chunks);
    }

    void Halt() {
        ALint state = 0;
        if (source) alGetSourcei(source, AL_SOURCE_STATE, &state);
        if (state == AL_PLAYING) {
            fadingSources.Add(source, {chunks, chunks[0] ? kChunks : 0u}, clip);
            source = 0;
            std::ranges::fill(chunks, 0);
        } else if (source) {
            alSourceStop(source);
            alSourcei(source, AL_BUFFER, 0);
        }
        hushed.reset();
        reader.reset();
        isPlaying = isStarted = false;
    }
    void Apply() {
        if (!source) return;
        alSourcef(source, AL_GAIN, hushed ? 0 : std::max(0.f, volume));
        alSourcef(source, AL_PITCH, std::max(0.01f, pitch));
        alSourcei(source, AL_LOOPING, loops && !reader);
    }
    void Start() {
        isStarted = true;
        if (!source) {
            alGetError();
            alGenSources(1, &source);
            if (alGetError() != AL_NO_ERROR) source = 0;
            if (!source) return Halt(); // too many at once: this one isn't heard
            alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
        }
        if (clip->isLong) {
            reader = std::make_unique<VorbisReader>(clip->file);
            if (!chunks[0]) alGenBuffers(kChunks, chunks);
            for (ALuint chunk : chunks) Queue(chunk);
        } else {
            alSourcei(source, AL_BUFFER, ALint(clip->buffer));
        }
        Apply();
        alSourcePlay(source);
    }
    void Queue(ALuint chunk) {
        Samples samples;
        auto count = std::size_t(kChunkSeconds * reader->Rate()) * std::size_t(reader->Channels());
        // Also begins anew when the clip ended with the chunk before.
        for (bool isAnew = false; !reader->Read(samples, count - samples.size()) && loops; isAnew = true) {
            if (isAnew && samples.empty()) return; // there is nothing in it
            reader->Rewind();
        }
        if (samples.empty()) return;
        FillBuffer(chunk, *reader, samples);
        alSourceQueueBuffers(source, 1, &chunk);
    }
    // One step of the audio thread.
    void Serve() {
        std::lock_guard lock(mutex);
        if (!isPlaying || !clip->isReady) return;
        if (!isStarted) return isHeld ? void() : Start();
        ALint done = 0, queued = 0, state = 0;
        if (reader) {
            alGetSourcei(source, AL_BUFFERS_PROCESSED, &done);
            for (ALuint chunk; done > 0; done--) {
                alSourceUnqueueBuffers(source, 1, &chunk);
                Queue(chunk);
            }
            alGetSourcei(source, AL_BUFFERS_QUEUED, &queued);
        }
        alGetSourcei(source, AL_SOURCE_STATE, &state);
        if (state == AL_STOPPED && !queued) return Halt();
        if (isHeld != hushed.has_value()) {
            hushed = isHeld ? std::optional(mixesBegun.load()) : std::nullopt;
            Apply();
        }
        if (isHeld && state == AL_PLAYING && HasBeenMixedSince(*hushed)) alSourcePause(source);
        if (!isHeld && state != AL_PLAYING) alSourcePlay(source); // also when the thread came late
    }
};

namespace {

bool isLeftOut = false;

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
        voice.isPlaying = !isLeftOut || voice.loops; // what isn't heard ends at once, unless it never does
        Wake();
    }
    void Pause(bool pause) {
        std::lock_guard lock(mutex);
        isPaused = pause;
        Wake();
    }

    std::map<std::string, std::shared_ptr<AudioClip>, std::less<>> clips; // main thread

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
            mixesBegun++;
            alcRenderSamplesSOFT(device, samples, frames);
            mixesEnded++;
        });
        std::vector<std::shared_ptr<AudioVoice>> playing;
        while (!stop.stop_requested()) {
            std::shared_ptr<AudioClip> clip;
            {
                std::unique_lock lock(mutex);
                auto woken = [this] { return isAwake; };
                if (playing.empty() && !fadingSources.AreThere() && output.IsSettled()) {
                    changed.wait(lock, stop, woken);
                } else {
                    changed.wait_for(lock, stop, kPace, woken);
                }
                std::erase_if(voices, [](auto& voice) { return voice.expired(); });
                playing.clear();
                for (auto& weak : voices)
                    if (auto voice = weak.lock(); voice && voice->isPlaying)
                        playing.push_back(std::move(voice));
                if (!undecoded.empty()) {
                    clip = std::move(undecoded.front());
                    undecoded.pop_front();
                }
                isAwake = !undecoded.empty();
            }
            output.Serve(isPaused);
            fadingSources.Serve();
            if (clip) clip->Decode();
            for (auto& voice : playing)
                if (!RunGuarded("sound", [&] { voice->Serve(); })) voice->isPlaying = false;
        }
    }

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::atomic<bool> isPaused = false;

    std::mutex mutex;
    std::condition_variable_any changed;
    bool isAwake = false;
    std::deque<std::shared_ptr<AudioClip>> undecoded;
    std::vector<std::weak_ptr<AudioVoice>> voices;
    std::jthread thread;
};

}

std::shared_ptr<AudioClip> LoadClip(std::string_view name) {
    auto& clips = AudioSystem::Get().clips;
    if (auto found = clips.find(name); found != clips.end()) return found->second;
    const std::filesystem::path path = Assets::PackageFolder() / Concat(name, ".ogg");
    std::error_code none;
    std::shared_ptr<AudioClip> clip;
    if (std::filesystem::is_regular_file(path, none)) {
        clip = std::make_shared<AudioClip>(std::string(name), path);
        AudioSystem::Get().Add(clip);
    } else {
        LogError("No sound is called ", name);
    }
    return clips[std::string(name)] = clip;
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
    if (volume == voice->volume) return; // waits for nobody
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
