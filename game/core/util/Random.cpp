/*
 * Draws from one generator per thread, seeded from the system on the thread's first use.
 */
#include "game/core/util/Random.h"

#include <random>

namespace game {

static std::mt19937& Generator() {
    thread_local std::mt19937 generator(std::random_device{}());
    return generator;
}

int RandomBelow(int count) {
    return count > 1 ? std::uniform_int_distribution(0, count - 1)(Generator()) : 0;
}

// RandomBelow gives 0 to 2147483646 here, so the result is 1 to 2147483647.
std::uint32_t NewChance() { return 1 + std::uint32_t(RandomBelow(std::numeric_limits<int>::max())); }

void SeedRandom(unsigned seed) { Generator().seed(seed); }

}
