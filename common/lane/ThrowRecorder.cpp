#include "common/lane/ThrowRecorder.h"

#include "engine/physics/Physics.h"

namespace game {

ThrowRecorder::ThrowRecorder(ThrowToRecord throwToRecord)
    : begin(std::move(throwToRecord)), simulation(begin.pinMass, begin.pinBounce) {
    const ThrowParam& thrown = begin.thrown;
    record.releaseTime = begin.releaseTime;
    record.throwTime = begin.throwTime;
    record.velocityX = thrown.velocityX + thrown.velocityXOffset;
    record.veloctyZ = thrown.velocityZ;
    record.acceleration = thrown.acceleration;
    record.stickRatio = thrown.stickRatio;
    record.ballRadius = begin.ballRadius;
    record.ballThrowPos = begin.ballPosition;

    std::vector<StandingPin> pins = begin.pins;
    for (StandingPin& pin : pins) pin.position -= begin.rackCentre;
    simulation.Begin({.position = begin.ballPosition - begin.rackCentre,
                      .velocityX = record.velocityX,
                      .velocityZ = record.veloctyZ,
                      .acceleration = record.acceleration,
                      .ballMass = begin.ballMass,
                      .ballRadius = begin.ballRadius},
                     pins);
}

bool ThrowRecorder::Step() {
    if (isOver) return false;
    simulation.Step();
    elapsed += engine::Physics::kStep;
    const float time = begin.throwTime + elapsed;
    const bool hasHit = simulation.HasBallHitPin(), isFirstHit = hasHit && record.ballMoveData.empty();
    RecordPins(time);
    if (isFirstHit) record.touchPos = simulation.TouchPoint() + begin.rackCentre;
    if (hasHit && (simulation.Ball().IsActive() || isFirstHit))
        record.ballMoveData.push_back({simulation.Ball().Position() + begin.rackCentre, time});

    if (!hasHit && simulation.IsBallInGutter()) {
        record.enterGutterTime = time;
        TakeResult(time);
    } else if (hasHit ? !isFirstHit &&
                            (simulation.AreAllAtRest() || time > record.ballHitPinTime() + kLongestFall)
                      : !simulation.Ball().IsActive() || elapsed > kLongestRoll) {
        TakeResult(time);
    }
    return !isOver;
}

void ThrowRecorder::RecordPins(float time) {
    for (const StandingPin& place : begin.pins) {
        const ThrowSimulation::Pin& pin = simulation.Pins()[place.pinIndex];
        PinMovement& movement = record.pinMovementData[place.pinIndex];
        if (!pin.touched || (movement && pin.IsAtRest())) continue;
        if (!movement) movement.emplace(place.pinIndex).hitTime = time;
        movement->RecordPositionData(pin.body->Position() + begin.rackCentre, time);
        movement->RecordRotationData(pin.body->Rotation(), time);
    }
}

void ThrowRecorder::TakeResult(float time) {
    isOver = true;
    record.finishTime = time;
    std::vector<PinOutcome> outcomes;
    for (const StandingPin& place : begin.pins)
        outcomes.push_back({place.pinIndex, simulation.IsFallen(place.pinIndex),
                            simulation.Pins()[place.pinIndex].body->IsActive()});
    record.SetPinStatus(outcomes);
}

}
