// Plays the game's music, one track after another. A new track fades in, while every track that still
// sounds fades out. AudioManager owns it and decides what is played.
#pragma once
#include "engine/audio/Audio.h"

#include <vector>

namespace game {

class MusicPlayer {
public:
    void Play(std::shared_ptr<engine::AudioClip> clip, bool loop, float fadeSeconds);
    void Stop(); // the current track, at once
    void Update(float seconds);

    float Volume() const { return volume; }
    void SetVolume(float newVolume); // while tracks fade, the fade leads to the new volume

    // Two ways to leave room for other sounds, until they are called with false. The music changes smoothly.
    void StepBack(bool back) { isBack = back; } // plays on, but softer
    void MakeWay(bool away) { isAway = away; }  // falls silent, pauses, and goes on from there afterwards

    struct Track {
        engine::AudioSource audio;
        float level = 0;      // its volume, before the music steps back or makes way
        float startLevel = 0; // the level at which the running fade began
    };
    // All that still sound. The last one is the current track.
    const std::vector<std::unique_ptr<Track>>& Tracks() const { return tracks; }

private:
    bool IsFading() const { return fadeProgress < 1; }
    void UpdateShare(float seconds);
    void UpdateFade(float seconds);
    void ApplyVolume();

    std::vector<std::unique_ptr<Track>> tracks;
    float volume = 1;
    bool isBack = false, isAway = false;
    float share = 1; // how much of each track's level is heard: less than 1 while the music leaves room
    float fadeProgress = 1; // from 0 to 1
    float fadeSeconds = 0;
};

}
