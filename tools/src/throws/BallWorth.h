// What a ball is worth to a player who knows it.
#pragma once
#include "tools/src/throws/Aims.h"

struct BallWorth {
    float miss = 0;    // metres beside its aim that a throw usually arrives; the hand's drift comes on top
    float strikes = 0; // as a share of all throws
    float pins = 0;    // that fall in a throw
};
// The player hooks into the pocket and aims where this ball strikes most. He guesses where it goes behind the
// end of its aim line.
BallWorth MeasureWorth(const ShopBall& ball, int count, const Thrower& throwAll);
