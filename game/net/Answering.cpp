#include "game/net/Answering.h"

#include <cstdint>

namespace game::Session {

bool IsBefore(int number, int other) {
    // Numbers begin anew after the largest one, so that the shorter way between the two tells.
    constexpr std::uint32_t kNumbers = 0x7fff'ffff;
    const std::uint32_t ahead = (std::uint32_t(other) - std::uint32_t(number)) & kNumbers;
    return ahead > 0 && ahead <= kNumbers / 2;
}

}
