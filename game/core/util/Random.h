#pragma once

namespace game {

int RandomBelow(int count);     // 0 to count - 1, each as likely; 0 for an empty range
std::uint32_t NewChance();      // for ThrowChance.h
void SeedRandom(unsigned seed); // for runs that must repeat: what this thread draws from now on

}
