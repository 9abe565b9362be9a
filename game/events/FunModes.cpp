/*
 * Keeps one constant row for each fun mode and finds it by the number of its type.
 */
#include "game/events/FunModes.h"

#include "game/core/state/GameFramework.h"

#include <array>

namespace game {

const FunMode& FunModeOf(FunPlayType type) {
    using enum EVideoChannel;
    static constexpr std::array<FunMode, 3> modes{{
        // in the order of FunPlayType
        {"mode_drunk", "rule_drunk", "Prefab/ModeDrunk", drunk_chance_video, "drunk_chance_video",
         GameFramework::StartDrunkBowling},
        {"mode_domino", "rule_domino", "Prefab/ModeDomino", domino_chance_video, "domino_chance_video",
         GameFramework::StartDominoBowling},
        {"mode_strikes", "rule_strikeMaster", "Prefab/ModeStrike", strike_chance_video, "strike_chance_video",
         GameFramework::StartStrikeMaster},
    }};
    // Rows are picked by position, so renumbering the enum must fail here, or a mode would get the
    // texts and start of another.
    static_assert(int(FunPlayType::drunkBowling) == 0 && int(FunPlayType::dominoBowling) == 1 &&
                  int(FunPlayType::strikeMaster) == 2);
    // A type without a row throws std::out_of_range.
    return modes.at(std::size_t(type));
}

}
