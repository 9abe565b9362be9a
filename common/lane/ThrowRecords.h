// The record of a throw, from the hand to the last pin at rest. With it, another device can show the throw
// without simulating it. Times are seconds since the turn has begun, or -1 for what never happened. A mask of
// pins has bit i for pin i.
#pragma once
#include "common/records/ThrowParam.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

namespace game {

using XQuaternion = engine::Quat;
std::string ToString(const XVector2& v);

// A sample: the value `v` at the time `t`.
template <class T> struct TimeStampParam {
    T v{};
    float t = 0;
};

std::string ToString(const ThrowParam& param);

// A ball that the player has put back for another one.
struct ChooseBowlingParam {
    int id = 0;          // of its EquipmentData
    XVector3 pos;        // from where
    float deltaTime = 0; // seconds for which the player had aimed with it
};

constexpr int kPinCount = 10;

// What a throw has done to one pin.
struct PinOutcome {
    int pinIndex = 0;
    bool isFallen = false;
    bool isActive = true; // still on the lane
};

// What a throw has done to all pins.
class PinResult {
public:
    bool resultRecorded = false;
    int pinStatus = 0;       // a mask of those that have fallen in this throw
    int pinActiveStatus = 0; // a mask of those that are no longer on the lane

    void SetPinStatus(std::span<const PinOutcome> pins);
    void ResetPinStatus() { pinStatus = 0; } // no pin counts, although some have gone from the lane
    int GetThrowScore() const;               // how many have fallen
    bool IsPinHit(int pin) const;
    bool IsPinDeactive(int pin) const;
};

// Where the ball is after it has hit the first pin. Until then, a formula tells it: see
// LaneGeometry::PathPoint.
class BallPath {
public:
    std::vector<TimeStampParam<XVector3>> ballMoveData; // empty if the ball has hit no pin

    float ballHitPinTime() const { return ballMoveData.empty() ? -1 : ballMoveData.front().t; }
    bool ExceedLastRecordTime(float t) const { return !ballMoveData.empty() && t > ballMoveData.back().t; }
    XVector3 SampleBallMovePos(float t) const;
};

// How one pin moves after it was touched.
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
    // Unlike the ball's, also true at the last moment itself.
    bool ExceedLastRecordTime(float t) const { return !positionData.empty() && t >= positionData.back().t; }
    XVector3 SamplePosition(float t) const;
    XQuaternion SampleRotation(float t) const;
};

// Empty for a pin that nothing touched.
using PinMovement = std::optional<SimulatePinMovementData>;

// A throw from the hand on, with all that it has done.
class ThrowCourse : public PinResult, public BallPath {
public:
    float releaseTime = -1; // the player lets go of the stick
    float throwTime = -1;   // the ball leaves the hand
    // As in ThrowParam, but velocityX has the offset in it.
    float velocityX = 0;
    float veloctyZ = 0;
    float acceleration = 0;
    XVector2 stickRatio;
    std::array<PinMovement, kPinCount> pinMovementData;
    float enterGutterTime = -1; // only when no pin was touched before
    float ballRadius = 0;
    float finishTime = -1; // all pins are at rest
    XVector3 ballThrowPos; // where the ball leaves the hand
};

// A throw of an online match.
class PlaybackData : public ThrowCourse {
public:
    XVector3 touchPos; // where the ball first touches a pin
};

// A strike that the tutorial shows. Here, times count from the moment in which the ball leaves the hand.
class TutorialStrikeData : public BallPath {
public:
    float velocityX = 0;
    float velocityZ = 0;
    float acceleration = 0;
    std::vector<PinMovement> pinMovementData; // one for each pin on the lane
    bool ballActiveStatus = false;            // the ball is still on the lane at the end
    int pinActiveStatus = 0;                  // unlike in PinResult, a mask of those still on the lane
    float finishTime = 0;
    XVector3 ballThrowPos;
    float ballRadius = 0;
};

}
