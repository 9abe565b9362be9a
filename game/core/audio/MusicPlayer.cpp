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

void MusicPlayer::StepBack(bool stepsBack) { isBack = stepsBack; }

float MusicPlayer::Loudness() const {
    constexpr float kBehind = 0.45f;
    return volume * std::lerp(1.f, kBehind, distance);
}

void MusicPlayer::Update(float seconds) {
    constexpr float kStepFor = 0.5f;
    const float there = isBack ? 1 : 0, step = seconds / kStepFor;
    if (distance != there) {
        distance += std::clamp(there - distance, -step, step);
        if (!IsFading() && !tracks.empty()) tracks.back()->audio.SetVolume(Loudness());
    }
    if (!IsFading()) return;
    fadeTime = fadeDuration > 0 ? std::min(1.f, fadeTime + seconds / fadeDuration) : 1;
    for (auto& track : tracks) {
        float end = track == tracks.back() ? Loudness() : 0;
        track->audio.SetVolume(std::lerp(track->startVolume, end, fadeTime));
    }
    if (!IsFading()) tracks.erase(tracks.begin(), tracks.end() - 1);
}

void MusicPlayer::SetVolume(float newVolume) {
    volume = newVolume;
    if (!IsFading() && !tracks.empty()) tracks.back()->audio.SetVolume(Loudness());
}

}
