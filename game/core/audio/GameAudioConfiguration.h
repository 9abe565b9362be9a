// Which clips belong to which sound.
#pragma once
#include "engine/audio/Audio.h"
#include "engine/base/Fields.h"
#include "game/core/audio/AudioEnum.h"

namespace game {

struct AudioClipSet {
    std::string audioId;                        // the name of its AudioEnum
    AudioEnum sameAsAudioSet = AudioEnum::None; // plays the clips of this sound instead
    std::vector<std::string> clips;             // below sounds/; one of them is picked each time
    FIELDS(audioId, sameAsAudioSet, clips)

    AudioEnum audioEnum() const { return FindAudio(audioId); }
    bool UseOtherAudioSet() const;
    std::shared_ptr<engine::AudioClip> GetAudioClip() const; // null when it has none
};

struct GameAudioConfiguration {
    std::vector<AudioClipSet> audioConfiguration;
    FIELDS(audioConfiguration)

    const AudioClipSet* GetAudioSet(AudioEnum audio) const;
    std::shared_ptr<engine::AudioClip> GetAudioClip(AudioEnum audio) const;
};

}
