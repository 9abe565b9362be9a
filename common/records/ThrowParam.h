// What a player's gesture makes of a throw. Games and servers send it, and simulations begin with it.
#pragma once
#include "engine/base/Fields.h"

namespace game {

using XVector2 = engine::Vec2;
using XVector3 = engine::Vec3;

// Speeds are in lane units a second, x to the right and z down the lane.
struct ThrowParam {
    float velocityX = 0;
    float velocityZ = 0;
    float acceleration = 0;    // to the right: it makes the ball hook
    float velocityXOffset = 0; // what the player didn't mean: the ball starts with velocityX and this
    XVector2 stickRatio;       // how far the stick was drawn, to the side and back; 1 is its full way
    float lineLength = 0;      // how far the aim line reaches down the lane
    FIELDS(velocityX, velocityZ, acceleration, velocityXOffset, stickRatio, lineLength)
};

}
