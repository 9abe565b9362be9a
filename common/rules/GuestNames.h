// Players who haven't chosen a name are called "Guest 123". Everybody reads that in their own language.
#pragma once
#include "engine/base/Text.h"

#include <algorithm>

namespace game {

inline constexpr const char* kGuest = "Guest {0}"; // in all records, whatever the player's language

// A guest's name in another language: GuestIn("Gast {0}", "Guest 12") is "Gast 12". `former` is how `name`
// was made, with {0} at the end. Names that players have chosen stay as they are.
inline std::string GuestIn(const std::string& words, const std::string& name,
                           const std::string& former = kGuest) {
    const std::string_view prefix = std::string_view(former).substr(0, former.find('{'));
    if (!name.starts_with(prefix)) return name;
    const std::string_view number = std::string_view(name).substr(prefix.size());
    const bool isGuest =
        !number.empty() && std::ranges::all_of(number, [](char c) { return c >= '0' && c <= '9'; });
    return isGuest ? engine::Format(words, number) : name;
}

}
