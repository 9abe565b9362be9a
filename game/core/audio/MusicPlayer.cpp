#include "game/core/audio/MusicPlayer.h"

namespace game {

void MusicPlayer::Play(std::shared_ptr<engine::AudioClip> clip, bool loop, float seconds) {
    for (auto& track : tracks) track->startLevel = track->level;
    engine::AudioSource& audio = tracks.emplace_back(std::make_unique<Track>())->audio;
    audio.SetClip(std::move(clip));
    audio.SetLoop(loop);
    fadeProgress = 0;
    fadeSeconds = seconds;
    ApplyVolume();
    audio.Play();
}

void MusicPlayer::Stop() {
    if (!tracks.empty()) tracks.back()->audio.Stop();
}

void MusicPlayer::Update(float seconds) {
    UpdateShare(seconds);
    if (IsFading()) UpdateFade(seconds);
    ApplyVolume();
}

void MusicPlayer::UpdateShare(float seconds) {
    constexpr float kShareBehind = 0.45f;
    // All the way between silence and full volume:
    constexpr float kSecondsToMakeWay = 0.15f, kSecondsToReturn = 0.6f;
    float wanted = 1;
    if (isBack) wanted = kShareBehind;
    if (isAway) wanted = 0;
    const float step = seconds / (isAway ? kSecondsToMakeWay : kSecondsToReturn);
    share += std::clamp(wanted - share, -step, step);
}

void MusicPlayer::UpdateFade(float seconds) {
    fadeProgress = fadeSeconds > 0 ? std::min(1.f, fadeProgress + seconds / fadeSeconds) : 1;
    for (auto& track : tracks) {
        const float endLevel = track == tracks.back() ? volume : 0;
        track->level = std::lerp(track->startLevel, endLevel, fadeProgress);
    }
    if (!IsFading()) tracks.erase(tracks.begin(), tracks.end() - 1); // leaves the one that Play has added
}

void MusicPlayer::SetVolume(float newVolume) {
    volume = newVolume;
    if (!IsFading() && !tracks.empty()) tracks.back()->level = volume;
    ApplyVolume();
}

void MusicPlayer::ApplyVolume() {
    for (auto& track : tracks) {
        track->audio.SetVolume(track->level * share);
        track->audio.Hold(share == 0);
    }
}

}
