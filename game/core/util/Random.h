// Random numbers. Each thread draws its own.
#pragma once
#include <cstdint>

namespace game {

int RandomBelow(int count); // 0 to count - 1, each as likely; 0 also when `count` is 0 or less
std::uint32_t NewChance();  // never 0: what common/lane/ThrowChance.h calls a chance

// Lets this thread draw the same numbers in each run, for tests and pictures.
void SeedRandom(unsigned seed);

}
