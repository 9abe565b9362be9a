// The formulas that turn a player's gesture and the ball's attributes into a throw, and the places where pins
// stand. Games, servers and tools all use these, so that a throw is the same everywhere.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowTuning.h"

namespace game {

// The directions of a lane in the world. Both have length 1.
struct LaneAxes {
    engine::Vec3 forward = engine::Vec3::Forward(); // from the bowler to the pins
    engine::Vec3 right = engine::Vec3::Right();
};

namespace GameUtil {

// ---- the throw

// `ratio`: how far the player has drawn the stick, x to the side (signed) and y back; 1 is its full way. The
// ball starts out to the opposite side and hooks back. `velocityZMax` is its forward speed after a full draw.
ThrowParam CaculateShootParam(engine::Vec2 ratio, float velocityZMax, float ballTrailLength,
                              const BowlingPlayDataConfiguration& config);
// Seconds from the release of the stick until the ball leaves the hand: pull back, hold, and swing forward.
float GetThrowDuration(float velocityZ, const GameConfiguration& config);
// Seconds of the forward swing alone.
float GetSwingDuration(float velocityZ, const GameConfiguration& config);

// ---- where pins stand. `gap`: between two neighbours in the rack.

// One of the ten pins of a rack. Pin 0 stands in front; pin 4 stands at `centre`.
engine::Vec3 GetPinPosition(engine::Vec3 centre, const LaneAxes& lane, int index, float gap);
// One of the 100 pins of the domino mode. Pins 0 to 89 stand in 18 rows of five, which begin at the far end
// of the lane, one row behind `end`, and come towards the bowler. Pins 90 to 99 form a rack before them.
// `hGap` is the distance between the pins of a row, `vGap` between the rows.
engine::Vec3 DominoPinPosition(engine::Vec3 end, const LaneAxes& lane, int index, float gap, float hGap,
                               float vGap);

// ---- masks of pins, in which bit i stands for pin i

int GetScore(int mask);                // how many of the ten pins are in it
int PinBit(int index);                 // the mask of this pin alone; 0 when a mask has no room for it
bool IsBitMasked(int mask, int index); // whether this pin is in it; for pins 0 to 30

// ---- the ball, from the attributes that players see

float GetBallSize(float size); // the model's scale
float GetBallMass(float weight);
float GetBallSpeed(float speed); // the highest forward speed
float GetBallTrail(float trail); // the length of the aim line

}

}
