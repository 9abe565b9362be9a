// One throw, from the hand to the last pin at rest, in a form that another device can show without physics.
// Times are seconds on the thrower's turn clock, -1 for what never happened. A pin mask has bit i for pin i.
#pragma once
#include "common/records/ThrowParam.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

namespace game {

using XQuaternion = engine::Quat;
std::string ToString(const XVector2& v);

template <class T> struct TimeStampParam {
    T v{};
    float t = 0;
};

std::string ToString(const ThrowParam& param);

// A ball that was sent back to the rack, and from where.
struct ChooseBowlingParam {
    int id = 0; // row of the equipment table
    XVector3 pos;
    float deltaTime = 0; // seconds spent aiming before
};

constexpr int kPinCount = 10;

struct PinOutcome {
    int pinIndex = 0;
    bool isFallen = false;
    bool isActive = true; // still on the lane
};

class PinResult {
public:
    bool resultRecorded = false;
    int pinStatus = 0;       // fallen in this throw
    int pinActiveStatus = 0; // taken off the lane

    void SetPinStatus(std::span<const PinOutcome> pins);
    void ResetPinStatus() { pinStatus = 0; }
    int GetThrowScore() const;
    bool IsPinHit(int pin) const;
    bool IsPinDeactive(int pin) const;
};

// The ball from its first contact with a pin on; until then its path follows from the throw.
class BallPath {
public:
    std::vector<TimeStampParam<XVector3>> ballMoveData;

    float ballHitPinTime() const { return ballMoveData.empty() ? -1 : ballMoveData.front().t; }
    bool ExceedLastRecordTime(float t) const { return !ballMoveData.empty() && t > ballMoveData.back().t; }
    XVector3 SampleBallMovePos(float t) const;
};

class SimulatePinMovementData {
public:
    SimulatePinMovementData() = default;
    explicit SimulatePinMovementData(int pinIndex) : pinIndex(std::int16_t(pinIndex)) {}

    std::int16_t pinIndex = 0;
    float hitTime = 0;
    std::vector<TimeStampParam<XVector3>> positionData;
    std::vector<TimeStampParam<XQuaternion>> rotationData;

    void RecordPositionData(XVector3 position, float t) { positionData.push_back({position, t}); }
    void RecordRotationData(XQuaternion rotation, float t) { rotationData.push_back({rotation, t}); }
    bool ExceedLastRecordTime(float t) const { return !positionData.empty() && t >= positionData.back().t; }
    XVector3 SamplePosition(float t) const;
    XQuaternion SampleRotation(float t) const;
};

// Empty for a pin that nothing touched.
using PinMovement = std::optional<SimulatePinMovementData>;

// A throw of the online match.
class PlaybackData : public PinResult, public BallPath {
public:
    float releaseTime = -1;
    float throwTime = -1; // the ball leaves the hand
    float velocityX = 0;
    float veloctyZ = 0;
    float acceleration = 0;
    XVector2 stickRatio;
    std::array<PinMovement, kPinCount> pinMovementData;
    float enterGutterTime = -1; // only when no pin was touched before
    float ballRadius = 0;
    XVector3 touchPos; // first contact of ball and pin
    float finishTime = -1;
    XVector3 ballThrowPos;
};

// A recorded strike that the tutorial plays. Times count from the throw.
class TutorialStrikeData : public BallPath {
public:
    float velocityX = 0;
    float velocityZ = 0;
    float acceleration = 0;
    std::vector<PinMovement> pinMovementData; // one for each pin on the lane
    bool ballActiveStatus = false;
    int pinActiveStatus = 0; // a set bit: still on the lane at the end
    float finishTime = 0;
    XVector3 ballThrowPos;
    float ballRadius = 0;
};

}
