#include "engine/audio/AudioVoice.h"

#include <algorithm>
#include <span>

namespace engine {

namespace {

// How much has been mixed. A source that is told to be silent fades out within the next mix, and one that is
// stopped before that ends with a click.
std::atomic<unsigned> mixesBegun = 0, mixesEnded = 0;
bool HasBeenMixedSince(unsigned begun) { return int(mixesEnded - begun) > 0; }

struct FadingSource {
    ALuint source;
    std::vector<ALuint> chunks;
    std::shared_ptr<AudioClip> clip; // whose buffer it plays
    unsigned since;                  // this mix
};
std::mutex fadingMutex;
std::vector<FadingSource> fadingSources;

ALint StateOf(ALuint source) {
    ALint state = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state;
}

void FadeOut(ALuint source, std::span<const ALuint> chunks, std::shared_ptr<AudioClip> clip) {
    std::lock_guard lock(fadingMutex);
    alSourcef(source, AL_GAIN, 0);
    fadingSources.push_back({source, {chunks.begin(), chunks.end()}, std::move(clip), mixesBegun});
}

}

MixCount::MixCount() { mixesBegun++; }
MixCount::~MixCount() { mixesEnded++; }

bool AreSourcesFading() {
    std::lock_guard lock(fadingMutex);
    return !fadingSources.empty();
}

void DeleteFadedSources() {
    std::lock_guard lock(fadingMutex);
    std::erase_if(fadingSources, [](const FadingSource& each) {
        if (!HasBeenMixedSince(each.since)) return false;
        alDeleteSources(1, &each.source);
        alDeleteBuffers(ALsizei(each.chunks.size()), each.chunks.data());
        return true;
    });
}

AudioVoice::~AudioVoice() {
    Halt();
    if (source) alDeleteSources(1, &source);
    if (chunks[0]) alDeleteBuffers(kChunks, chunks);
}

void AudioVoice::Apply() {
    if (!source) return;
    alSourcef(source, AL_GAIN, hushedAt ? 0 : std::max(0.f, volume));
    alSourcef(source, AL_PITCH, std::max(0.01f, pitch));
    alSourcei(source, AL_LOOPING, loops && !reader);
}

void AudioVoice::Halt() {
    if (source && StateOf(source) == AL_PLAYING) {
        FadeOut(source, {chunks, chunks[0] ? kChunks : 0u}, clip); // and needs them no more here
        source = 0;
        std::ranges::fill(chunks, 0);
    } else if (source) {
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, 0);
    }
    hushedAt.reset();
    reader.reset();
    state = State::Silent;
}

void AudioVoice::Serve() {
    std::lock_guard lock(mutex);
    if (!IsPlaying() || !clip->IsReady()) return;
    if (state == State::Waiting) {
        if (!isHeld) Start();
        return;
    }
    const bool hasMore = reader && Refill();
    const ALint sourceState = StateOf(source); // asked once: it may end at any moment, and mustn't begin anew
    if (sourceState == AL_STOPPED && !hasMore) return Halt();
    FollowHold(sourceState);
}

// Hushes before it pauses, and plays on once it is held no longer.
void AudioVoice::FollowHold(ALint sourceState) {
    if (isHeld != hushedAt.has_value()) {
        hushedAt = isHeld ? std::optional(mixesBegun.load()) : std::nullopt;
        Apply();
    }
    if (isHeld && sourceState == AL_PLAYING && HasBeenMixedSince(*hushedAt)) alSourcePause(source);
    if (!isHeld && sourceState != AL_PLAYING) alSourcePlay(source); // also when the thread came late
}

void AudioVoice::Start() {
    state = State::Started;
    if (!source) {
        alGetError(); // forgets earlier ones
        alGenSources(1, &source);
        if (alGetError() != AL_NO_ERROR) source = 0;
        if (!source) return Halt(); // too many at once: this one isn't heard
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    }
    if (clip->IsLong()) {
        reader = std::make_unique<VorbisReader>(clip->File());
        if (!chunks[0]) alGenBuffers(kChunks, chunks);
        for (ALuint chunk : chunks) Queue(chunk);
    } else {
        alSourcei(source, AL_BUFFER, ALint(clip->Buffer()));
    }
    Apply();
    alSourcePlay(source);
}

// Decodes the next part of a long clip for each chunk that has been heard. False: none waits any more.
bool AudioVoice::Refill() {
    ALint heard = 0, queued = 0;
    alGetSourcei(source, AL_BUFFERS_PROCESSED, &heard);
    for (ALint i = 0; i < heard; i++) {
        ALuint chunk = 0;
        alSourceUnqueueBuffers(source, 1, &chunk);
        Queue(chunk);
    }
    alGetSourcei(source, AL_BUFFERS_QUEUED, &queued);
    return queued > 0;
}

void AudioVoice::Queue(ALuint chunk) {
    constexpr double kChunkSeconds = 0.2;
    const auto count = std::size_t(kChunkSeconds * reader->Rate()) * std::size_t(reader->Channels());
    std::vector<std::int16_t> samples;
    bool isAnew = false;
    while (!reader->Read(samples, count - samples.size()) && loops) {
        if (isAnew && samples.empty()) return; // there is nothing in it
        reader->Rewind();                      // also when the clip ended with the chunk before
        isAnew = true;
    }
    if (samples.empty()) return;
    FillBuffer(chunk, *reader, samples);
    alSourceQueueBuffers(source, 1, &chunk);
}

}
