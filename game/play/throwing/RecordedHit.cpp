#include "game/play/throwing/RecordedHit.h"

#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

TutorialStrikeData ReadStrike(const std::string& name) {
    const auto bytes = engine::ReadFile(engine::Assets::PackageFolder() / (name + ".bytes"));
    if (!bytes) throw engine::Fault("The recorded strike is missing: " + name);
    return GameUtil::GetStrikeData(*bytes);
}

void RecordHit(const RegularBowlingScene& lane, TutorialStrikeData& record, float time) {
    const engine::Object& ball = lane.bowlingBall().Owner();
    if (ball.IsActive()) record.ballMoveData.push_back({ball.Position(), time});
    record.ballRadius = lane.bowlingBall().realRadius();
    const PinList& pins = lane.Pins().bowlingPins();
    record.pinMovementData.resize(std::min<std::size_t>(pins.size(), kPinCount));
    record.pinActiveStatus = 0;
    for (std::size_t i = 0; i < record.pinMovementData.size(); i++) {
        const engine::Object& pin = pins[i]->Owner();
        PinMovement& movement = record.pinMovementData[i];
        if (pin.IsActive()) record.pinActiveStatus |= 1 << i;
        // Even a pin that was hit and fell into the pit within one frame leaves a sample.
        if (!pins[i]->isTouched || (movement && !pin.IsActive())) continue;
        if (!movement) movement.emplace(int(i)).hitTime = time;
        movement->RecordPositionData(pin.Position(), time);
        movement->RecordRotationData(pin.Rotation(), time);
    }
}

void ShowRecordedHit(RegularBowlingScene& lane, const TutorialStrikeData& record, float time, float seconds) {
    BowlingBall& ball = lane.bowlingBall();
    const float larger = ball.realRadius() - record.ballRadius;
    ball.Owner().SetPosition(record.SampleBallMovePos(time) + engine::Vec3::Up() * larger);
    ball.Owner().SetActive(!record.ExceedLastRecordTime(time));
    ball.Turn(seconds);
    const PinList& pins = lane.Pins().bowlingPins();
    // The ball touches the first pin; the others are taken to be touched by pins.
    bool isFirst = std::ranges::none_of(pins, [](auto& pin) { return pin->isTouched; });
    for (std::size_t i = 0; i < std::min(pins.size(), record.pinMovementData.size()); i++) {
        const PinMovement& movement = record.pinMovementData[i];
        if (!movement || movement->positionData.empty() || time < movement->hitTime) continue;
        BowlingPin& pin = *pins[i];
        pin.Touch(isFirst);
        isFirst = false;
        pin.MoveTo(movement->SamplePosition(time), movement->SampleRotation(time));
        const bool leaves = !GameUtil::IsBitMasked(record.pinActiveStatus, int(i));
        if (leaves && time > movement->positionData.back().t) pin.Owner().SetActive(false);
    }
}

}
