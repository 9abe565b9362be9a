// What balls are worth to a player who knows them.
#pragma once
#include "tools/src/throws/Aims.h"

struct BallWorth {
    float miss = 0; // how far beside its aim a throw usually arrives, but for the hand's drift
    float strikes = 0, pins = 0;
};
// The player hooks into the pocket and aims where this ball strikes most. He guesses where it goes behind the
// end of its aim line.
BallWorth Measure(const ShopBall& ball, int count, const ThrowAll& throwAll);

// The weakest ball that the shop could have, the same with one attribute as high as it gets, and the
// strongest.
std::vector<NamedBall> BallsByAttribute(const std::vector<RaisedBall>& shop);
