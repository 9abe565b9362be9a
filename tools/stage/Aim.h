// Where a player would throw: at the pins that stand, around what is in the way.
#pragma once
#include "common/lane/ThrowRecords.h"

namespace game {
class RegularBowlingScene;
}

struct Aim {
    float across = 0; // where the ball starts, to the right of the middle
    float stick = 0;  // how far the stick is drawn to the side, as the gesture tells it
};

Aim FindAim(const game::RegularBowlingScene& lane);
game::ThrowParam ThrowWith(float stick); // the chosen ball, with all its power
