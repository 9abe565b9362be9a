// Ways to misuse a server. Each lasts some seconds, and comes from machines of its own.
#pragma once
#include "tools/src/load/Client.h"

struct Misuse {
    const char* name;
    void (*run)(const Home& home);
};

extern const Misuse kFloods[];
extern const std::size_t kFloodCount;

// Of a player who searches for a match, while others search and never come, or keep sparring partners busy.
void SearchInVain(const Home& home, const std::atomic<bool>& isOver);
void ChallengeInVain(const Home& home, const std::atomic<bool>& isOver);
