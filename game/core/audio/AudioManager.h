// Plays music and effects by id. Music fades over from track to track, and leaves effects room (MusicPlayer).
// Effects sound side by side: each has its share of the sound volume (SoundMix), or is hushed, and goes on
// unheard.
#pragma once
#include "engine/scene/Task.h"
#include "game/core/audio/GameAudioConfiguration.h"
#include "game/core/audio/MusicPlayer.h"
#include "game/core/audio/SoundMix.h"
#include "game/core/service/Singleton.h"

namespace engine {
class Button;
}

namespace game {

// An effect being played. Its handle is empty once it has ended.
class SoundSource : public engine::Entity {
public:
    engine::AudioSource audio;
    AudioEnum sound = AudioEnum::None; // None for a clip that PlaySound was given
    float share = 1;                   // of the sound volume
    bool isHushed = false;             // goes on unheard
    std::int64_t frame = 0;            // in which it began
};
using SoundHandle = engine::Handle<SoundSource>;

class AudioManager : public MonoSingleton<AudioManager> {
public:
    // A sound without clips changes nothing.
    void PlayBgm(AudioEnum audio, bool loop, float fadeDuration);
    void PlayMusic(std::shared_ptr<engine::AudioClip> clip, bool loop, float fadeDuration);
    void StopMusic() { music.Stop(); }
    // While a ball rolls and pins fall. Who has switched sounds off hears the music as ever.
    void StepMusicBack(bool isBack) { stepsMusicBack = isBack; }
    const MusicPlayer& Music() const { return music; }
    const std::vector<std::unique_ptr<SoundSource>>& Sounds() const { return sounds; }
    AudioEnum CurrentBgm() const { return currentBgm; } // what PlayBgm began last, even if it has ended

    void PlayEffect(AudioEnum audio, bool loop = false) { PlayEffectSource(audio, loop); }
    SoundHandle PlayEffectSource(AudioEnum audio, bool loop = false);
    SoundHandle PlaySound(std::shared_ptr<engine::AudioClip> clip, bool loop = false);
    void PlayEffectDelay(AudioEnum audio, float delay); // game seconds
    // An empty handle stops the first sound that plays, whoever began it. So whoever has a handle to what may
    // have ended calls EndSound: that does nothing then, and lets go of the handle.
    void StopSound(SoundHandle source);
    static void EndSound(SoundHandle& source);
    void SetHushed(SoundSource& source, bool isHushed); // fades, where stopping would click
    std::shared_ptr<engine::AudioClip> GetAudioClip(AudioEnum audio) const {
        return configuration.GetAudioClip(audio);
    }

    // The button's one click sound, in place of an earlier one.
    void BindButtonClickSound(engine::Button& button, AudioEnum audio);

    // ---- volumes, from 0 to 1; they are saved
    float musicVolume() const { return music.Volume(); }
    void SetMusicVolume(float newVolume);
    float soundVolume() const { return volume; }
    void SetSoundVolume(float newVolume);
    bool IsMusicOn() const { return musicVolume() > kSilent; }
    bool IsSoundOn() const { return soundVolume() > kSilent; }

    void OnCreated() override;
    void OnUpdate() override;

private:
    SoundHandle Start(std::shared_ptr<engine::AudioClip> clip, bool loop, AudioEnum audio);
    void HushFormer(const SoundSource& next);
    void ApplyVolume(SoundSource& source);

    GameAudioConfiguration configuration;
    MusicPlayer music;
    bool stepsMusicBack = false;
    AudioEnum currentBgm = AudioEnum::None;
    static constexpr float kSilent = 1e-4f;
    float volume = 1; // of effects
    SoundMix mix;
    std::vector<std::unique_ptr<SoundSource>> sounds;
    SoundHandle first; // once it has ended, the next sound that begins takes its place
};

// A sound that goes on until it is ended, or its owner has gone.
class SoundLoop {
public:
    SoundLoop() = default;
    SoundLoop(const SoundLoop&) = delete;
    ~SoundLoop() { End(); }
    void Begin(AudioEnum audio) { // in place of the one before
        End();
        source = AudioManager::Instance().PlayEffectSource(audio, true);
    }
    void SetHushed(bool isHushed) {
        if (source) AudioManager::Instance().SetHushed(*source, isHushed);
    }
    void End() { AudioManager::EndSound(source); }

private:
    SoundHandle source;
};

}
