// Which files each sound plays, as assets/sounds/GameAudioConfiguration.json tells. AudioManager loads it.
#pragma once
#include "engine/audio/Audio.h"
#include "engine/base/Fields.h"
#include "game/core/audio/AudioEnum.h"

namespace game {

// The clips of one sound.
struct AudioClipSet {
    std::string audioId;                        // the sound's name in AudioEnum
    AudioEnum sameAsAudioSet = AudioEnum::None; // plays the clips of this sound instead
    std::vector<std::string> clips;             // files below sounds/, without their ending
    FIELDS(audioId, sameAsAudioSet, clips)

    AudioEnum audioEnum() const { return FindAudio(audioId); }
    bool UseOtherAudioSet() const;
    // One of its own clips at random; null when it has none.
    std::shared_ptr<engine::AudioClip> GetAudioClip() const;
};

struct GameAudioConfiguration {
    std::vector<AudioClipSet> audioConfiguration;
    FIELDS(audioConfiguration)

    const AudioClipSet* GetAudioSet(AudioEnum audio) const; // null for a sound that isn't listed
    // A clip to play for this sound, or one of the sound that it shares clips with. Null when there is none.
    std::shared_ptr<engine::AudioClip> GetAudioClip(AudioEnum audio) const;
};

}
