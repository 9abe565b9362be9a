// A part for layouts that bring sounds of their own. Each group has a name and some clips that sound alike:
//
//     <SoundLibrary>
//         <soundGroup>
//             <item groupId="pins" group="pinHitPin_1 pinHitPin_2"/>
//         </soundGroup>
//     </SoundLibrary>
#pragma once
#include "engine/scene/Component.h"
#include "game/core/audio/GameAudioConfiguration.h"

namespace game {

class SoundLibrary final : public engine::Component {
public:
    // One clip of the group at random; null when there is no such group.
    std::shared_ptr<engine::AudioClip> GetClipFromName(std::string_view name) const;

    COMPONENT_FIELDS()

private:
    struct SoundGroup {
        std::string groupId;
        std::vector<std::string> group; // files below sounds/, without their ending
        FIELDS(groupId, group)
    };
    std::vector<SoundGroup> soundGroup;
};

}
