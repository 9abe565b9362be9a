#include "game/core/audio/AudioManager.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "game/core/audio/Heard.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LoadResource.h"
#include "game/core/util/Random.h"

namespace game {

namespace {
void PlayByName(std::string_view name) { AudioManager::Instance().PlayEffect(FindAudio(name)); }
// Before main(), so that the first control is heard, which makes the manager. `playSound` is a plain pointer,
// which nothing sets back after that.
[[maybe_unused]] const auto controlsAreHeard = engine::Control::playSound = PlayByName;
}

void AudioManager::OnCreated() {
    music.SetVolume(Preferences::musicVolume);
    volume = Preferences::soundVolume;
    if (auto loaded = LoadResource<GameAudioConfiguration>("sounds/GameAudioConfiguration"))
        configuration = std::move(*loaded);
    // Effects are decoded ahead, so that the first hit is heard when it happens.
    for (const AudioClipSet& set : configuration.audioConfiguration)
        if (IsEffect(set.audioEnum()))
            for (const std::string& clip : set.clips) engine::LoadClip("sounds/" + clip);
}

void AudioManager::PlayBgm(AudioEnum audio, bool loop, float duration) {
    auto clip = GetAudioClip(audio);
    if (!clip) return;
    PlayMusic(clip, loop, duration);
    currentBgm = audio;
}

void AudioManager::PlayMusic(std::shared_ptr<engine::AudioClip> clip, bool loop, float duration) {
    if (clip) music.Play(std::move(clip), loop, duration);
}

void AudioManager::OnUpdate() {
    std::erase_if(sounds, [](auto& source) { return !source->audio.IsPlaying(); });
    const auto isFanfareHeard = [](auto& source) { return IsFanfare(source->sound) && !source->isHushed; };
    music.MakeWay(IsSoundOn() && std::ranges::any_of(sounds, isFanfareHeard));
    music.StepBack(IsSoundOn() && stepsMusicBack);
    constexpr float kMost = 0.05f; // after a long frame, such as a scene takes to load, music must not jump
    music.Update(std::min(engine::Clock::RealDelta(), kMost));
}

SoundHandle AudioManager::PlayEffectSource(AudioEnum audio, bool loop) {
    auto clip = GetAudioClip(audio);
    if (!clip) return {};
    return Start(std::move(clip), loop, audio);
}

SoundHandle AudioManager::PlaySound(std::shared_ptr<engine::AudioClip> clip, bool loop) {
    return clip ? Start(std::move(clip), loop, AudioEnum::None) : SoundHandle();
}

SoundHandle AudioManager::Start(std::shared_ptr<engine::AudioClip> clip, bool loop, AudioEnum audio) {
    SoundSource& source = *sounds.emplace_back(std::make_unique<SoundSource>());
    if (!first || !first->audio.IsPlaying()) first = source;
    source.frame = engine::Clock::FrameCount();
    source.sound = audio;
    HushFormer(source);
    source.audio.SetClip(std::move(clip));
    source.audio.SetLoop(loop);
    source.share = mix.Join(audio);
    source.audio.SetPitch(IsImpact(audio) ? 0.94f + 0.01f * float(RandomBelow(13)) : 1); // no two alike
    ApplyVolume(source);
    source.audio.Play();
    heard.Raise(audio);
    return source;
}

// An effect that begins anew takes the place of its own last time: together they would be louder than a
// strike. So does a fanfare with earlier ones, but those of the same moment are written to go together.
void AudioManager::HushFormer(const SoundSource& next) {
    if (next.sound == AudioEnum::None || ComesByTheDozen(next.sound)) return;
    for (auto& source : sounds) {
        const bool beginsAnew = source->sound == next.sound && !source->audio.Loops();
        const bool isFormerFanfare =
            IsFanfare(source->sound) && IsFanfare(next.sound) && source->frame != next.frame;
        if (source.get() != &next && (beginsAnew || isFormerFanfare)) SetHushed(*source, true);
    }
}

void AudioManager::SetHushed(SoundSource& source, bool isHushed) {
    source.isHushed = isHushed;
    ApplyVolume(source);
}

void AudioManager::ApplyVolume(SoundSource& source) {
    source.audio.SetVolume(source.isHushed ? 0 : volume * source.share);
}

void AudioManager::PlayEffectDelay(AudioEnum audio, float delay) {
    if (auto clip = GetAudioClip(audio))
        engine::CallAfter(*this, delay, [=, this] { Start(clip, false, audio); });
}

void AudioManager::StopSound(SoundHandle source) {
    const SoundSource* stopped = source ? source.Get() : first.Get();
    std::erase_if(sounds, [&](auto& playing) { return playing.get() == stopped; });
}

void AudioManager::EndSound(SoundHandle& source) {
    if (source) Instance().StopSound(source); // without one, nobody wakes the manager
    source.Reset();
}

void AudioManager::SetMusicVolume(float newVolume) {
    music.SetVolume(newVolume);
    Preferences::musicVolume = newVolume;
}

void AudioManager::SetSoundVolume(float newVolume) {
    volume = newVolume;
    Preferences::soundVolume = volume;
    for (auto& source : sounds) ApplyVolume(*source);
}

void AudioManager::BindButtonClickSound(engine::Button& button, AudioEnum audio) {
    button.clickSound = engine::Guarded(this, [this, audio] { PlayEffect(audio); });
}

}
