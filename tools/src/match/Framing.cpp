#include "tools/src/match/Framing.h"

#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "game/simulation/RegularBowlingScene.h"

#include <algorithm>
#include <utility>

using namespace engine;
using namespace game;

void Framing::LookAtFrame() {
    constexpr float kPinHeight = 0.38f;
    const RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!lane || !lane->cameraController) return;
    const PinList& pins = lane->Pins().bowlingPins();
    const bool isTouched = std::ranges::any_of(pins, [](auto& pin) { return pin->isTouched; });
    if (moment == Moment::Counted && !isTouched) moment = Moment::BeforeHit;
    if (moment == Moment::BeforeHit && isTouched) moment = Moment::PinsFall;
    if (moment != Moment::PinsFall) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    for (const auto& pin : pins) {
        const auto spot = lane->Pins().SpotOf(pin->pinIndex);
        if (!spot) continue;
        for (float height : {0.f, kPinHeight}) {
            const Vec3 seen = camera.WorldToScreen(*spot + Vec3::Up() * height);
            for (float part : {seen.x / float(Screen::Width()), seen.y / float(Screen::Height())})
                furthestOutside = std::max(furthestOutside, std::abs(part - 0.5f) - 0.5f);
        }
    }
}

float Framing::TakeFurthestOutside() {
    moment = Moment::Counted;
    return std::exchange(furthestOutside, 0);
}
