// Players without a name of their own are called "guest" and a number, by every reader in their own language.
#pragma once
#include "engine/base/Text.h"

#include <algorithm>

namespace game {

inline constexpr const char* kGuest = "Guest {0}"; // as records have it

// The name in the words of another language, both with {0} for the number. Other names stay as they are.
inline std::string GuestIn(const std::string& words, const std::string& name,
                           const std::string& former = kGuest) {
    const std::string_view prefix = std::string_view(former).substr(0, former.find('{'));
    const std::string_view number = std::string_view(name).substr(std::min(prefix.size(), name.size()));
    const bool isGuest = name.starts_with(prefix) && !number.empty() &&
                         std::ranges::all_of(number, [](char c) { return c >= '0' && c <= '9'; });
    return isGuest ? engine::Format(words, number) : name;
}

}
