#include "game/core/audio/SoundLibrary.h"

namespace game {

REGISTER_COMPONENT(SoundLibrary)
DEFINE_FIELDS(SoundLibrary, soundGroup)

std::shared_ptr<engine::AudioClip> SoundLibrary::GetClipFromName(std::string_view name) const {
    const auto found = std::ranges::find(soundGroup, name, &SoundGroup::groupId);
    return found == soundGroup.end() ? nullptr : AudioClipSet{.clips = found->group}.GetAudioClip();
}

}
