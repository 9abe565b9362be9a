// The kinds of throws that are measured, such as light hits or those of a careful player.
#pragma once
#include "tools/src/throws/Aims.h"

#include <random>

struct ThrowKind {
    std::string group, name; // in JSON
    std::string title;
    std::function<game::SimulatedThrow(std::mt19937&)> make; // each one a little different
};

// Hits within some bounds, and throws over the full lane that are missed as players miss.
std::vector<ThrowKind> AimlessKinds();
// The same gesture again and again, where this ball strikes most: only hand and pins differ.
std::vector<ThrowKind> AimedKinds(const ShopBall& ball, const Thrower& throwAll);
