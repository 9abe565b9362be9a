// Plays sounds. Everything here is for the main thread and returns at once: files are decoded on a thread of
// their own, long ones while they play. Without a sound device all works the same, silently.
#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class AudioClip;
struct AudioVoice;

// The sound of the package with this name ("sounds/strike"), the same object each time. Null and logged once
// when there is none.
std::shared_ptr<AudioClip> LoadClip(std::string_view name);
// A sound from the content of an Ogg Vorbis file.
std::shared_ptr<AudioClip> MakeClip(std::string name, std::string oggFile);

// Plays one clip at a time. Stops when destroyed.
class AudioSource {
public:
    AudioSource();
    ~AudioSource();
    AudioSource(const AudioSource&) = delete;

    void SetClip(std::shared_ptr<AudioClip> clip); // stops the one before
    void SetLoop(bool loop);
    bool Loops() const;
    float Volume() const;
    void SetVolume(float volume); // 1: as recorded
    void SetPitch(float pitch);   // 2: an octave up, and twice as fast

    void Play(); // from the start
    void Stop();
    void Hold(bool hold); // it stands still until it is let go, also if it begins meanwhile
    bool IsPlaying() const;

private:
    std::shared_ptr<AudioVoice> voice; // shared with the audio thread
};

// Plays no sound from now on, and begins no thread for it.
void LeaveOutAudio(bool leaveOut = true);

// Pauses all sound while the game is in the background.
void PauseAudio(bool paused);

}
