// Ways to misuse a server. Each lasts some seconds, and comes from machines of its own.
#pragma once
#include "tools/src/load/Client.h"

struct Misuse {
    const char* name;
    void (*run)(const Home& home);
};

extern const Misuse kFloods[];
extern const std::size_t kFloodCount;

// What keeps opponents from others who search for a match, until `isOver`: searching and never coming, and
// challenging sparring partners.
void SearchInVain(const Home& home, const std::atomic<bool>& isOver);
void ChallengeInVain(const Home& home, const std::atomic<bool>& isOver);
