#include "common/lane/ThrowRecords.h"

#include "common/lane/Sampling.h"
#include "common/lane/ThrowUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game {

std::string ToString(const XVector2& v) { return engine::Concat("x: ", v.x, ", y: ", v.y); }

std::string ToString(const ThrowParam& p) {
    return engine::Concat("velocityX: ", p.velocityX, "\nvelocityZ: ", p.velocityZ,
                          "\nacceleration: ", p.acceleration, "\nvelocityXOffset: ", p.velocityXOffset,
                          "\nstickRatio: ", ToString(p.stickRatio), "\nlineLength: ", p.lineLength);
}

void PinResult::SetPinStatus(std::span<const PinOutcome> pins) {
    resultRecorded = true;
    pinStatus = pinActiveStatus = 0;
    for (const PinOutcome& pin : pins) {
        if (pin.isFallen) pinStatus |= 1 << pin.pinIndex;
        if (!pin.isActive) pinActiveStatus |= 1 << pin.pinIndex;
    }
}

int PinResult::GetThrowScore() const { return GameUtil::GetScore(pinStatus); }
bool PinResult::IsPinHit(int pin) const { return GameUtil::IsBitMasked(pinStatus, pin); }
bool PinResult::IsPinDeactive(int pin) const { return GameUtil::IsBitMasked(pinActiveStatus, pin); }

XVector3 BallPath::SampleBallMovePos(float t) const {
    return ballMoveData.empty() ? XVector3{} : SampleAt(ballMoveData, t);
}

XVector3 SimulatePinMovementData::SamplePosition(float t) const {
    if (!positionData.empty()) return SampleAt(positionData, t);
    engine::LogError("Empty position data");
    return {};
}

XQuaternion SimulatePinMovementData::SampleRotation(float t) const {
    if (!rotationData.empty()) return SampleAt(rotationData, t);
    engine::LogError("Empty rotation data");
    return {};
}

}
