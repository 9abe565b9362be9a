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
    const bool isFirstHit = simulation.HasBallHitPin() && record.ballMoveData.empty(); // before RecordBall
    RecordPins(time);
    RecordBall(time);
    if (!isFirstHit && HasEnded(time)) TakeResult(time); // at the first hit, pins have yet to move
    return !isOver;
}

void ThrowRecorder::RecordPins(float time) {
    for (const StandingPin& place : begin.pins) {
        const ThrowSimulation::Pin& pin = simulation.Pins()[place.pinIndex];
        PinMovement& movement = record.pinMovementData[place.pinIndex];
        if (!pin.isTouched || (movement && pin.IsAtRest())) continue;
        if (!movement) movement.emplace(place.pinIndex).hitTime = time;
        movement->RecordPositionData(pin.body->Position() + begin.rackCentre, time);
        movement->RecordRotationData(pin.body->Rotation(), time);
    }
}

void ThrowRecorder::RecordBall(float time) {
    if (!simulation.HasBallHitPin()) {
        if (simulation.IsBallInGutter()) record.enterGutterTime = time;
        return;
    }
    const bool isFirstHit = record.ballMoveData.empty();
    if (isFirstHit) record.touchPos = simulation.TouchPoint() + begin.rackCentre;
    if (isFirstHit || simulation.Ball().IsActive())
        record.ballMoveData.push_back({simulation.Ball().Position() + begin.rackCentre, time});
}

bool ThrowRecorder::HasEnded(float time) const {
    if (!simulation.HasBallHitPin())
        return simulation.IsBallInGutter() || !simulation.Ball().IsActive() || elapsed > kLongestRoll;
    return simulation.AreAllAtRest() || time > record.ballHitPinTime() + kLongestFall;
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
