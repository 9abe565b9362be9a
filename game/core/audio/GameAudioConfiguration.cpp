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
    auto found = std::find_if(audioConfiguration.begin(), audioConfiguration.end(),
                              [audio](const AudioClipSet& set) { return set.audioEnum() == audio; });
    return found == audioConfiguration.end() ? nullptr : &*found;
}

std::shared_ptr<engine::AudioClip> GameAudioConfiguration::GetAudioClip(AudioEnum audio) const {
    const AudioClipSet* set = GetAudioSet(audio);
    // No chain is longer than the list, unless it runs in a circle.
    for (std::size_t i = 0; set && set->UseOtherAudioSet(); i++)
        set = i < audioConfiguration.size() ? GetAudioSet(set->sameAsAudioSet) : nullptr;
    return set ? set->GetAudioClip() : nullptr;
}

}
