#include "common/lane/ThrowUtil.h"

#include "common/GameConstDefine.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <bit>

namespace game::GameUtil {

using engine::Vec3;

namespace {
constexpr int kDominoColumns = 5, kDominoRows = 18;
constexpr int kDominoGridPins = kDominoColumns * kDominoRows;
constexpr std::uint32_t kAllPins = (1u << kPinCount) - 1;
}

ThrowParam CaculateShootParam(engine::Vec2 ratio, float velocityZMax, float ballTrailLength,
                              const BowlingPlayDataConfiguration& config) {
    const float side = ratio.x >= 0 ? 1.f : -1.f;
    const float sideways = std::abs(ratio.x);
    ThrowParam param;
    param.velocityX =
        -side * engine::Lerp(config.velocityXMin, config.velocityXMax, engine::Clamp01(sideways));
    param.velocityZ =
        engine::Lerp(config.ballVelZMin, velocityZMax, engine::Clamp01(config.velocityZCurve.At(ratio.y)));
    param.acceleration = side * config.velXAccelerationCurve.At(sideways);
    param.stickRatio = ratio;
    param.lineLength = ballTrailLength;
    return param;
}

float GetThrowDuration(float velocityZ, const GameConfiguration& config) {
    return config.shootPullbackTime + config.shootPullHoldTime + GetSwingDuration(velocityZ, config);
}

float GetSwingDuration(float velocityZ, const GameConfiguration& config) {
    const bool moves = std::isfinite(velocityZ) && velocityZ > 0;
    return moves ? config.ballVerticalRange / velocityZ : config.shootThrowTime;
}

Vec3 GetPinPosition(Vec3 centre, const LaneAxes& lane, int index, float gap) {
    // From the centre: x in gaps to the right, y in rows to the back.
    static constexpr engine::Vec2 kSpots[kPinCount] = {{0, -2},   {-0.5f, -1}, {0.5f, -1}, {-1, 0},
                                                       {0, 0},    {1, 0},      {-1.5f, 1}, {-0.5f, 1},
                                                       {0.5f, 1}, {1.5f, 1}};
    if (index < 0 || index >= kPinCount) {
        engine::LogError(engine::Format("Invalid pin index: {0}", index));
        return centre;
    }
    const engine::Vec2 spot = kSpots[index];
    // Neighbours form triangles with equal sides, so rows are closer than pins.
    return centre + lane.forward * (spot.y * gap * GameConstDefine::COS_30) + lane.right * (spot.x * gap);
}

Vec3 DominoPinPosition(Vec3 end, const LaneAxes& lane, int index, float gap, float hGap, float vGap) {
    if (index >= kDominoGridPins) {
        // The rack's last row stands one `vGap` before the rows of five. Its pins are numbered from there.
        const float toCentre = (kDominoRows - 1) * vGap + gap * GameConstDefine::COS_30;
        const int rackIndex = kPinCount - 1 - (index - kDominoGridPins);
        return GetPinPosition(end - lane.forward * toCentre, lane, rackIndex, gap);
    }
    const int column = index % kDominoColumns, row = index / kDominoColumns;
    const int middleColumn = kDominoColumns / 2;
    return end + lane.right * ((middleColumn - column) * hGap) + lane.forward * ((1 - row) * vGap);
}

int GetScore(int mask) { return std::popcount(std::uint32_t(mask) & kAllPins); }

int PinBit(int index) { return index >= 0 && index < 32 ? std::int32_t(1u << index) : 0; }

bool IsBitMasked(int mask, int index) { return (mask & std::int32_t(1u << (index & 31))) > 0; }

// The positive scale for which 49 * scale^2 - 5 * scale = size.
float GetBallSize(float size) { return (std::sqrt(size + 0.12755102f) + 0.35714287f) / 7; }
float GetBallMass(float weight) { return weight / 5; }
float GetBallSpeed(float speed) { return speed * 0.1f; }
float GetBallTrail(float trail) { return trail / 5; }

}
