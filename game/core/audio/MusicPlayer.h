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
    void SetVolume(float newVolume);            // a running fade ends there
    void StepBack(bool back) { isBack = back; } // behind what matters more just now, and forward again
    void MakeWay(bool away) { isAway = away; }  // stands still, unheard, and goes on afterwards
    bool IsFading() const { return fadeTime < 1; }

    struct Track {
        engine::AudioSource audio;
        float level = 0, startLevel = 0; // now, and when the fade began
    };
    const std::vector<std::unique_ptr<Track>>& Tracks() const {
        return tracks;
    } // the last is the current one

private:
    void Apply();

    std::vector<std::unique_ptr<Track>> tracks;
    float volume = 1;
    float share = 1; // of the level, that is heard
    bool isBack = false, isAway = false;
    float fadeTime = 1, fadeDuration = 0; // the time goes from 0 to 1
};

}
