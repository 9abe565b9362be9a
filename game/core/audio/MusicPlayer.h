// One track after another: the new one fades in from silence while all that still sound fade out.
#pragma once
#include "engine/audio/Audio.h"

#include <vector>

namespace game {

class MusicPlayer {
public:
    void Play(std::shared_ptr<engine::AudioClip> clip, bool loop, float fadeDuration);
    void Stop(); // the current track
    void Update(float seconds);

    float Volume() const { return volume; }
    void SetVolume(float newVolume); // a running fade ends there
    void StepBack(bool isBack);      // behind what matters more just now, and forward again
    bool IsFading() const { return fadeTime < 1; }

    struct Track {
        engine::AudioSource audio;
        float startVolume = 0; // when the fade began
    };
    const std::vector<std::unique_ptr<Track>>& Tracks() const {
        return tracks;
    } // the last is the current one

private:
    std::vector<std::unique_ptr<Track>> tracks;
    float Loudness() const; // with the distance
    float volume = 1;
    float distance = 0; // 1: stands back
    bool isBack = false;
    float fadeTime = 1, fadeDuration = 0; // the time goes from 0 to 1
};

}
