// Formulas of a throw: from the gesture and the ball's attributes to speeds, sizes and pin spots.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowTuning.h"

namespace game {

// The lane's own axes, in the world.
struct LaneAxes {
    engine::Vec3 forward = engine::Vec3::Forward(); // from the bowler to the pins
    engine::Vec3 right = engine::Vec3::Right();
};

namespace GameUtil {

// `ratio`: how far the stick was drawn, sideways (signed) and back. The ball starts out to the other side and
// hooks back.
ThrowParam CaculateShootParam(engine::Vec2 ratio, float velocityZMax, float ballTrailLength,
                              const BowlingPlayDataConfiguration& config);
// From the release until the ball leaves the hand.
float GetThrowDuration(float velocityZ, const GameConfiguration& config);
// The forward swing alone.
float GetSwingDuration(float velocityZ, const GameConfiguration& config);

// The ten-pin rack around pin 4.
engine::Vec3 GetPinPosition(engine::Vec3 centre, const LaneAxes& lane, int index, float gap);
// The domino field: 90 pins in rows of five, and a rack before them.
engine::Vec3 DominoPinPosition(engine::Vec3 end, const LaneAxes& lane, int index, float gap, float hGap,
                               float vGap);

int GetScore(int mask);
int PinBit(int index); // 0 for pins that no mask has room for
bool IsBitMasked(int mask, int bit);

// From a ball's displayed attributes.
float GetBallSize(float size); // scale of the model
float GetBallMass(float weight);
float GetBallSpeed(float speed); // highest forward speed
float GetBallTrail(float trail); // length of the aim line

}

}
