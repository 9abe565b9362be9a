// What an AudioSource shares with the audio thread: what it plays, and how. Only for this folder.
#pragma once
#include "engine/audio/AudioClip.h"

#include <memory>
#include <mutex>
#include <optional>

namespace engine {

struct AudioVoice {
    enum class State {
        Silent,
        Waiting, // for its clip to be decoded, or to be held no longer
        Started, // until its end has been heard; also while it is held
    };

    // The main thread holds the lock while it changes these values or calls Halt. The audio thread only calls
    // Serve.
    std::mutex mutex;
    std::shared_ptr<AudioClip> clip;    // never null while it plays
    bool loops = false, isHeld = false; // as the game wants it
    float volume = 1, pitch = 1;
    std::atomic<State> state = State::Silent; // asked and set to Waiting without the lock, too
    bool IsPlaying() const { return state != State::Silent; }

    ~AudioVoice();
    // Changes the loudness, pitch or loop, also of what is heard. Takes the lock itself, as Serve does.
    template <class T> void Change(T& value, T wanted) {
        std::lock_guard lock(mutex);
        value = wanted;
        Apply();
    }
    void Halt();  // ends it; what is heard fades out by itself
    void Serve(); // starts, feeds, holds or ends what plays

private:
    static constexpr int kChunks = 4;

    // ---- with the lock
    void Apply(); // tells OpenAL
    void Start();
    void FollowHold(ALint sourceState);
    bool Refill();
    void Queue(ALuint chunk);

    ALuint source = 0;                    // of OpenAL; 0: none yet
    std::optional<unsigned> hushedAt;     // the mix from which on it is silent, since it is held
    std::unique_ptr<VorbisReader> reader; // of a long clip
    ALuint chunks[kChunks] = {};          // of it, in turn; 0: none yet
};

// Counts a mix of all sounds, for as long as it lives. So it is known when a source has faded out, which
// takes it one mix.
struct MixCount {
    MixCount();
    ~MixCount();
};

// Sources that were stopped while they were heard fade out before they are deleted.
bool AreSourcesFading();
void DeleteFadedSources();

}
