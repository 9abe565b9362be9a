#pragma once
#include "engine/base/Fields.h"

namespace game {

using XVector2 = engine::Vec2;
using XVector3 = engine::Vec3;

// What the player's gesture makes of a throw.
struct ThrowParam {
    float velocityX = 0;    // across the lane, to the right
    float velocityZ = 0;    // down the lane
    float acceleration = 0; // the hook, to the right
    float velocityXOffset = 0;
    XVector2 stickRatio; // how far the stick was drawn, across and back
    float lineLength = 0;
    FIELDS(velocityX, velocityZ, acceleration, velocityXOffset, stickRatio, lineLength)
};

}
