#include "common/lane/ThrowUtil.h"

#include "common/GameConstDefine.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <bit>

namespace game::GameUtil {

using engine::Vec3;

namespace {
constexpr int kDominoGridPins = 90, kDominoColumns = 5, kDominoRows = 18;
constexpr std::uint32_t kPinBits = (1u << kPinCount) - 1;
}

ThrowParam CaculateShootParam(engine::Vec2 ratio, float velocityZMax, float ballTrailLength,
                              const BowlingPlayDataConfiguration& config) {
    const float side = ratio.x >= 0 ? 1.f : -1.f, across = std::abs(ratio.x);
    ThrowParam param;
    param.velocityX = -side * engine::Lerp(config.velocityXMin, config.velocityXMax, engine::Clamp01(across));
    param.velocityZ =
        engine::Lerp(config.ballVelZMin, velocityZMax, engine::Clamp01(config.velocityZCurve.At(ratio.y)));
    param.acceleration = side * config.velXAccelerationCurve.At(across);
    param.stickRatio = ratio;
    param.lineLength = ballTrailLength;
    return param;
}

float GetSwingDuration(float velocityZ, const GameConfiguration& config) {
    const bool moves = std::isfinite(velocityZ) && velocityZ > 0;
    return moves ? config.ballVerticalRange / velocityZ : config.shootThrowTime;
}

float GetThrowDuration(float velocityZ, const GameConfiguration& config) {
    return config.shootPullbackTime + config.shootPullHoldTime + GetSwingDuration(velocityZ, config);
}

Vec3 GetPinPosition(Vec3 centre, const LaneAxes& lane, int index, float gap) {
    static constexpr engine::Vec2 kSpots[kPinCount] = {{0, -2},   {-0.5f, -1}, {0.5f, -1}, {-1, 0},
                                                       {0, 0},    {1, 0},      {-1.5f, 1}, {-0.5f, 1},
                                                       {0.5f, 1}, {1.5f, 1}};
    if (index < 0 || index >= kPinCount) {
        engine::LogError(engine::Format("Invalid pin index: {0}", index));
        return centre;
    }
    const engine::Vec2 spot = kSpots[index];
    return centre + lane.forward * (spot.y * gap * GameConstDefine::COS_30) + lane.right * (spot.x * gap);
}

Vec3 DominoPinPosition(Vec3 end, const LaneAxes& lane, int index, float gap, float hGap, float vGap) {
    if (index >= kDominoGridPins) {
        const float rackDistance = (kDominoRows - 1) * vGap + gap * GameConstDefine::COS_30;
        return GetPinPosition(end - lane.forward * rackDistance, lane,
                              kDominoGridPins + kPinCount - 1 - index, gap);
    }
    const int column = index % kDominoColumns, row = index / kDominoColumns;
    return end + lane.right * ((2 - column) * hGap) + lane.forward * ((1 - row) * vGap);
}

int GetScore(int mask) { return std::popcount(std::uint32_t(mask) & kPinBits); }

int PinBit(int index) { return index >= 0 && index < 32 ? std::int32_t(1u << index) : 0; }

bool IsBitMasked(int mask, int bit) { return (mask & std::int32_t(1u << (bit & 31))) > 0; }

float GetBallSize(float size) { return (std::sqrt(size + 0.12755102f) + 0.35714287f) / 7; }
float GetBallMass(float weight) { return weight / 5; }
float GetBallSpeed(float speed) { return speed * 0.1f; }
float GetBallTrail(float trail) { return trail / 5; }

}
