// record-strikes FOLDER: the two throws that the tutorial shows, StraightStrike and CurveStrike. It throws
// until all pins fall, and records that as the test play would.
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowSimulation.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Files.h"
#include "game/simulation/TuningAssets.h"

#include <cstdio>

using namespace game;
using engine::Vec3;

namespace {

constexpr Vec3 kRackCentre{0, 0, 10.7f};
constexpr float kShownAfterHit = 4; // seconds

std::optional<TutorialStrikeData> RecordStrike(ThrowSimulation& lane, const SimulatedThrow& thrown) {
    TutorialStrikeData record;
    record.velocityX = thrown.velocityX;
    record.velocityZ = thrown.velocityZ;
    record.acceleration = thrown.acceleration;
    record.ballRadius = thrown.ballRadius;
    record.ballThrowPos = kRackCentre + Vec3{thrown.position.x, thrown.ballRadius, thrown.position.z};
    record.pinMovementData.resize(kPinCount);
    lane.onStep = [&](float time) {
        if (lane.Ball().IsActive())
            record.ballMoveData.push_back({kRackCentre + lane.Ball().Position(), time});
        for (int i = 0; i < kPinCount; i++) {
            const auto& pin = lane.Pins()[i];
            if (!pin.touched || !pin.body->IsActive()) continue;
            PinMovement& movement = record.pinMovementData[i];
            if (!movement) movement.emplace(i).hitTime = time;
            movement->RecordPositionData(kRackCentre + pin.body->Position(), time);
            movement->RecordRotationData(pin.body->Rotation(), time);
        }
    };
    const SimulatedResult result = lane.Run(thrown);
    if (result.pinStatus != (1 << kPinCount) - 1) return {};
    record.ballActiveStatus = lane.Ball().IsActive();
    for (int i = 0; i < kPinCount; i++)
        if (lane.Pins()[i].body->IsActive()) record.pinActiveStatus |= 1 << i;
    record.finishTime = result.hitTime + kShownAfterHit;
    return record;
}

// What the lesson has the player do: from where, with which turn, and as hard as the offered ball can go.
struct Lesson {
    const char* name;
    float start, acceleration, fastest;
};

// At the head pin's side; the harder of two that strike is thrown first.
std::optional<TutorialStrikeData> FindStrike(const Lesson& lesson) {
    const float acceleration = lesson.acceleration;
    ThrowSimulation lane;
    for (float speed = lesson.fastest; speed > lesson.fastest - 1; speed -= 0.02f)
        for (float offset = 0.04f; offset < 0.12f; offset += 0.005f) {
            SimulatedThrow thrown;
            thrown.position.x = lesson.start;
            thrown.position.z = -BowlingPlayDataConfiguration().laneDistance;
            thrown.velocityZ = speed;
            thrown.acceleration = acceleration;
            const float time = (kHeadPinZ - 0.16f - thrown.position.z) / speed;
            const float side = acceleration > 0 ? -1.f : 1.f;
            thrown.velocityX = (side * offset - lesson.start) / time - 0.5f * acceleration * time;
            if (auto strike = RecordStrike(lane, thrown)) return strike;
        }
    return {};
}

}

int main(int, char** arguments) {
    for (const Lesson& lesson :
         {Lesson{"StraightStrike", 0, 0, 5.45f}, Lesson{"CurveStrike", -0.25f, 0.19f, 5.1f}}) {
        const auto strike = FindStrike(lesson);
        const std::string file = std::string(arguments[1]) + "/" + lesson.name + ".bytes";
        if (!strike || !engine::WriteFile(file, GameUtil::GetStrikeData(*strike))) {
            std::fprintf(stderr, "%s: no strike\n", file.c_str());
            return 1;
        }
    }
}
