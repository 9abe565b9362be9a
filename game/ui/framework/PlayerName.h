// What players are called in the reader's language.
#pragma once
#include "common/rules/GuestNames.h"
#include "game/core/util/LocalizeKey.h"

namespace game {

inline std::string PlayerName(const std::string& name) { return GuestIn(LocalizeKey::Get("guest"), name); }

// Of a PlayerInfo, a ClubMember, …
template <class P> std::string PlayerName(const P& player) {
    if constexpr (requires { player.GetDisplayName(); })
        return PlayerName(player.GetDisplayName());
    else
        return PlayerName(player.name);
}

}
