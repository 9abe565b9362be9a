// Faults that the game still has, each by some words of what is told. They aren't told again: whoever mends
// one takes its line out, and sees whether it is gone.
#pragma once

constexpr const char* kKnownFaults[] = {
    "a price in real money", "is refused, and the line is blamed",
    "lies under  /Canvas/Interface/achievements", // the notice
};
