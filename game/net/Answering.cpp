#include "game/net/Answering.h"

#include <cstdint>

namespace game::Session {

bool IsBefore(int number, int other) {
    constexpr std::uint32_t kNumbers = 0x7fff'ffff; // they begin anew after that
    const std::uint32_t ahead = (std::uint32_t(other) - std::uint32_t(number)) & kNumbers;
    return ahead > 0 && ahead <= kNumbers / 2;
}

}
