#include "game/core/audio/MusicPlayer.h"

namespace game {

void MusicPlayer::Play(std::shared_ptr<engine::AudioClip> clip, bool loop, float duration) {
    engine::AudioSource& audio = tracks.emplace_back(std::make_unique<Track>())->audio;
    audio.SetClip(std::move(clip));
    audio.SetLoop(loop);
    audio.SetVolume(0);
    audio.Play();
    for (auto& track : tracks) track->startVolume = track->audio.Volume();
    fadeTime = 0;
    fadeDuration = duration;
}

void MusicPlayer::Stop() {
    if (!tracks.empty()) tracks.back()->audio.Stop();
}

void MusicPlayer::Update(float seconds) {
    if (!IsFading()) return;
    fadeTime = fadeDuration > 0 ? std::min(1.f, fadeTime + seconds / fadeDuration) : 1;
    for (auto& track : tracks) {
        float end = track == tracks.back() ? volume : 0;
        track->audio.SetVolume(std::lerp(track->startVolume, end, fadeTime));
    }
    if (!IsFading()) tracks.erase(tracks.begin(), tracks.end() - 1);
}

void MusicPlayer::SetVolume(float newVolume) {
    volume = newVolume;
    if (!IsFading() && !tracks.empty()) tracks.back()->audio.SetVolume(volume);
}

}
