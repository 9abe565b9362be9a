// Where a player would throw: at the pins that stand, around the obstacles of a level.
#pragma once
#include "common/lane/ThrowRecords.h"

namespace game {
class RegularBowlingScene;
}

struct Aim {
    float across = 0; // where the ball starts: metres to the right of the lane's middle
    float stick = 0;  // how far the stick is drawn to the side, as a share of BowlingOperationUI::HandWidth
};

// The straightest throw that meets no obstacle, or a straight one if all do.
Aim FindAim(const game::RegularBowlingScene& lane);
