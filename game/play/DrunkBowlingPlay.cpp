#include "game/play/DrunkBowlingPlay.h"

#include "engine/base/Clock.h"
#include "engine/render/MeshView.h"
#include "game/core/util/Random.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

namespace {

float DrawBetween(float from, float to) {
    constexpr int kSteps = 10000;
    return from + (to - from) * float(RandomBelow(kSteps + 1)) / kSteps;
}

// Each pin stands a little beside the one before it, and none too near to the gutters.
std::vector<float> DrawLine() {
    const float range = Tuning().drunkBowlingRangeX, step = Tuning().drunkBowlingPinOffset;
    std::vector<float> line{DrawBetween(-range, range)};
    while (line.size() < std::size_t(kPinCount)) {
        const float last = line.back();
        const float mostLeft = last - step < -range ? 0 : -step;
        const float mostRight = last + step > range ? 0 : step;
        line.push_back(last + DrawBetween(mostLeft, mostRight));
    }
    return line;
}

// Turns only what one sees of the pins, not what the ball hits.
void Sway(const PinList& pins, float strength) {
    constexpr float kMostDegrees = 9;
    constexpr float kSpeed = 2.4f; // radians of the movement in a second
    constexpr float kApart = 1.7f; // radians between neighbours, so that each sways in its own time
    for (auto& pin : pins)
        if (auto* model = pin->Owner().GetInChildren<engine::MeshView>()) {
            const float moment = float(engine::Clock::GameTime()) * kSpeed + kApart * float(pin->pinIndex);
            const engine::Vec3 axis = pin->Owner().Rotation().Inverse() * engine::Vec3::Forward();
            model->Owner().SetLocalRotation(
                engine::Quat::AngleAxis(strength * kMostDegrees * std::sin(moment), axis));
        }
}

}

LaneSetup DrunkBowlingPlay::DescribeLane() const {
    LaneSetup setup = FunPlay::DescribeLane();
    setup.uprightPin = kUprightActivityPin;
    setup.pinMass = Tuning().drunkPinMass;
    setup.isLongField = true;
    return setup;
}

void DrunkBowlingPlay::OnSceneLoadedSetup() {
    FunPlay::OnSceneLoadedSetup();
    RegularBowlingScene& lane = *RegularBowlingScene::Instance();
    lane.Owner().name = "DrunkBowling Scene Setup";
    line = DrawLine();
    lane.parsePinPos = [this, &lane](int pin) { // only called while the play has this lane
        const LaneGeometry& place = lane.Geometry();
        const float along =
            Tuning().drunkBowlingStartDistance + Tuning().drunkBowlingPinDistance * float(pin);
        return std::optional(place.startPoint + place.axes.forward * along +
                             place.axes.right * line.at(std::size_t(pin)));
    };
}

void DrunkBowlingPlay::PrepareRound() {
    if (currentRound > 1) line = DrawLine(); // the first is drawn with the lane
    Hud().ShowRound(currentRound);
}

void DrunkBowlingPlay::Update() {
    constexpr float kSecondsToSettle = 0.4f;
    FunPlay::Update();
    if (currentRound == 0) return;
    const float change = engine::Clock::FrameDelta() / kSecondsToSettle;
    const bool wasSwaying = swaying > 0; // then the last step sets the pins upright
    swaying = engine::Clamp01(swaying + (IsAiming() ? change : -change));
    if (wasSwaying || swaying > 0) Sway(Lane().Pins().bowlingPins(), swaying);
}

void DrunkBowlingPlay::CheckThrowResult() {
    FunPlay::CheckThrowResult();
    Hud().ShowThrowScore(scores, currentRound, currentThrow);
}

}
