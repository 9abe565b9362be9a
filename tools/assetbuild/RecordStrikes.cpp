// record-strikes FOLDER: tries throws without graphics until all pins fall, and records the two that the
// tutorial shows: StraightStrike.bytes and CurveStrike.bytes.
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowSimulation.h"
#include "common/lane/ThrowTuning.h"
#include "common/wire/ThrowCodec.h"
#include "tools/assetbuild/Program.h"

using namespace game;
using engine::Vec3;

namespace {

constexpr float kSecondsShownAfterHit = 4;
constexpr int kAllPins = (1 << kPinCount) - 1; // a bit for each

// How the throw begins. The simulation counts places from the rack, records from the lane's scene.
TutorialStrikeData BeginRecord(const SimulatedThrow& thrown) {
    TutorialStrikeData record;
    record.velocityX = thrown.velocityX;
    record.velocityZ = thrown.velocityZ;
    record.acceleration = thrown.acceleration;
    record.ballRadius = thrown.ballRadius;
    record.ballThrowPos = kRackCentre + Vec3{thrown.position.x, thrown.ballRadius, thrown.position.z};
    record.pinMovementData.resize(kPinCount);
    return record;
}

void AddMoment(TutorialStrikeData& record, const ThrowSimulation& lane, float time) {
    if (lane.Ball().IsActive()) record.ballMoveData.push_back({kRackCentre + lane.Ball().Position(), time});
    for (int i = 0; i < kPinCount; i++) {
        const auto& pin = lane.Pins()[i];
        if (!pin.isTouched || !pin.body->IsActive()) continue;
        PinMovement& movement = record.pinMovementData[i];
        if (!movement) movement.emplace(i).hitTime = time;
        movement->RecordPositionData(kRackCentre + pin.body->Position(), time);
        movement->RecordRotationData(pin.body->Rotation(), time);
    }
}

// Nothing if a pin stays.
std::optional<TutorialStrikeData> RecordStrike(ThrowSimulation& lane, const SimulatedThrow& thrown) {
    TutorialStrikeData record = BeginRecord(thrown);
    lane.onStep = [&](float time) { AddMoment(record, lane, time); };
    const SimulatedResult result = lane.Run(thrown);
    lane.onStep = nullptr; // it refers to the record
    if (result.pinStatus != kAllPins) return {};
    record.ballActiveStatus = lane.Ball().IsActive();
    for (int i = 0; i < kPinCount; i++)
        if (lane.Pins()[i].body->IsActive()) record.pinActiveStatus |= 1 << i;
    record.finishTime = result.hitTime + kSecondsShownAfterHit;
    return record;
}

// What the lesson has the player do.
struct Lesson {
    std::string file;
    float start;        // of the ball, in metres right of the lane's middle
    float acceleration; // to the right, which makes the curve
    float fastest;      // m/s that the offered ball can have
};

// A throw that meets the head pin so many metres beside its middle, on the side from which a curve comes.
SimulatedThrow AimBesideHeadPin(const Lesson& lesson, float speed, float offset) {
    constexpr float kReach = 0.16f; // of the ball and the pin: their middles are that far apart
    SimulatedThrow thrown;
    thrown.position.x = lesson.start;
    thrown.position.z = -BowlingPlayDataConfiguration().laneDistance;
    thrown.velocityZ = speed;
    thrown.acceleration = lesson.acceleration;
    const float time = (kHeadPinZ - kReach - thrown.position.z) / speed;
    const float side = lesson.acceleration > 0 ? -1.f : 1.f;
    thrown.velocityX = (side * offset - lesson.start) / time - 0.5f * lesson.acceleration * time;
    return thrown;
}

// The hardest throw that strikes.
std::optional<TutorialStrikeData> FindStrike(const Lesson& lesson) {
    ThrowSimulation lane;
    for (float speed = lesson.fastest; speed > lesson.fastest - 1; speed -= 0.02f)
        for (float offset = 0.04f; offset < 0.12f; offset += 0.005f)
            if (auto strike = RecordStrike(lane, AimBesideHeadPin(lesson, speed, offset))) return strike;
    return {};
}

}

int main(int count, char** arguments) {
    return RunProgram("record-strikes FOLDER", count, arguments, [&] {
        const Lesson lessons[] = {{"StraightStrike.bytes", 0, 0, 5.45f},
                                  {"CurveStrike.bytes", -0.25f, 0.19f, 5.1f}};
        for (const Lesson& lesson : lessons) {
            const std::optional<TutorialStrikeData> strike = FindStrike(lesson);
            if (!strike) throw std::runtime_error("no strike for " + lesson.file);
            WriteOutput(std::filesystem::path(arguments[1]) / lesson.file, GameUtil::GetStrikeData(*strike));
        }
    });
}
