// Sounds by the name of their group, for layouts that bring their own:
//
//     <SoundLibrary><soundGroup><item groupId="pins" group="pinHitPin_1
//     pinHitPin_2"/></soundGroup></SoundLibrary>
#pragma once
#include "engine/scene/Component.h"
#include "game/core/audio/GameAudioConfiguration.h"

namespace game {

class SoundLibrary final : public engine::Component {
public:
    // Any clip of the group; null when there is no such group.
    std::shared_ptr<engine::AudioClip> GetClipFromName(std::string_view name) const;

    COMPONENT_FIELDS()

private:
    struct SoundGroup {
        std::string groupId;
        std::vector<std::string> group; // clips below sounds/
        FIELDS(groupId, group)
    };
    std::vector<SoundGroup> soundGroup;
};

}
