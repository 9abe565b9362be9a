#include "game/core/audio/MusicPlayer.h"

namespace game {

void MusicPlayer::Play(std::shared_ptr<engine::AudioClip> clip, bool loop, float duration) {
    for (auto& track : tracks) track->startLevel = track->level;
    engine::AudioSource& audio = tracks.emplace_back(std::make_unique<Track>())->audio;
    audio.SetClip(std::move(clip));
    audio.SetLoop(loop);
    fadeTime = 0;
    fadeDuration = duration;
    Apply();
    audio.Play();
}

void MusicPlayer::Stop() {
    if (!tracks.empty()) tracks.back()->audio.Stop();
}

void MusicPlayer::Update(float seconds) {
    constexpr float kBehind = 0.45f, kLeave = 0.15f, kStep = 0.6f; // seconds from full to silent
    const float wanted = isAway ? 0 : isBack ? kBehind : 1, step = seconds / (isAway ? kLeave : kStep);
    share += std::clamp(wanted - share, -step, step);
    if (IsFading()) {
        fadeTime = fadeDuration > 0 ? std::min(1.f, fadeTime + seconds / fadeDuration) : 1;
        for (auto& track : tracks)
            track->level = std::lerp(track->startLevel, track == tracks.back() ? volume : 0, fadeTime);
        if (!IsFading()) tracks.erase(tracks.begin(), tracks.end() - 1);
    }
    Apply();
}

void MusicPlayer::SetVolume(float newVolume) {
    volume = newVolume;
    if (!IsFading() && !tracks.empty()) tracks.back()->level = volume;
    Apply();
}

void MusicPlayer::Apply() {
    for (auto& track : tracks) {
        track->audio.SetVolume(track->level * share);
        track->audio.Hold(share == 0);
    }
}

}
