// Faults that the game still has, each by some words of what is told. Expectations doesn't tell them.
// Whoever mends one takes its line out, and sees whether it is gone.
#pragma once
#include <initializer_list>

constexpr std::initializer_list<const char*> kKnownFaults{};
