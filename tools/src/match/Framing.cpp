#include "tools/src/match/Framing.h"

#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "game/simulation/RegularBowlingScene.h"

#include <algorithm>
#include <utility>

using namespace engine;
using namespace game;

void Framing::Look() {
    constexpr float kHeight = 0.38f;
    const RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!lane || !lane->cameraController) return;
    const PinList& pins = lane->Pins().bowlingPins();
    const bool isTouched = std::ranges::any_of(pins, [](auto& pin) { return pin->isTouched; });
    isCounted &= isTouched; // until the pins are set up anew
    isHit |= isTouched && !isCounted;
    if (!isHit) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    for (const auto& pin : pins) {
        const auto spot = lane->Pins().SpotOf(pin->pinIndex);
        for (float height : {0.f, kHeight}) {
            if (!spot) continue;
            const Vec3 seen = camera.WorldToScreen(*spot + Vec3::Up() * height);
            for (float part : {seen.x / float(Screen::Width()), seen.y / float(Screen::Height())})
                outside = std::max(outside, std::abs(part - 0.5f) - 0.5f);
        }
    }
}

float Framing::TakeCounted() {
    isHit = false;
    isCounted = true;
    return std::exchange(outside, 0);
}
