#include "game/core/audio/GameAudioConfiguration.h"

#include "game/core/util/Random.h"

namespace game {

AudioEnum FindAudio(std::string_view name) {
#define GAME_SOUND(sound)                                                                                    \
    if (name == #sound) return AudioEnum::sound;
    GAME_SOUNDS(GAME_SOUND)
#undef GAME_SOUND
    return AudioEnum::None;
}

bool AudioClipSet::UseOtherAudioSet() const {
    return sameAsAudioSet != AudioEnum::None && sameAsAudioSet != AudioEnum::Max &&
           sameAsAudioSet != audioEnum();
}

std::shared_ptr<engine::AudioClip> AudioClipSet::GetAudioClip() const {
    if (clips.empty()) return nullptr;
    return engine::LoadClip("sounds/" + clips[std::size_t(RandomBelow(int(clips.size())))]);
}

const AudioClipSet* GameAudioConfiguration::GetAudioSet(AudioEnum audio) const {
    const auto found = std::ranges::find(audioConfiguration, audio, &AudioClipSet::audioEnum);
    return found == audioConfiguration.end() ? nullptr : &*found;
}

std::shared_ptr<engine::AudioClip> GameAudioConfiguration::GetAudioClip(AudioEnum audio) const {
    const AudioClipSet* set = GetAudioSet(audio);
    // Follows the sets that refer to another one. More steps than there are sets mean that this is a circle.
    for (std::size_t steps = 0; set && set->UseOtherAudioSet(); steps++) {
        if (steps == audioConfiguration.size()) return nullptr;
        set = GetAudioSet(set->sameAsAudioSet);
    }
    return set ? set->GetAudioClip() : nullptr;
}

}
