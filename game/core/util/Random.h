#pragma once

namespace game {

int RandomBelow(int count); // 0 to count - 1, each as likely; 0 for an empty range
std::uint32_t NewChance();  // for ThrowChance.h

}
