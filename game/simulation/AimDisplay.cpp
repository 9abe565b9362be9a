#include "game/simulation/AimDisplay.h"

#include "common/GameConstDefine.h"
#include "engine/base/Guard.h"
#include "engine/scene/Layout.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Vec3;

namespace {
// Hidden; null if it can't be made.
engine::LineRenderer* MakeLine(const char* layout) {
    engine::Object* object = engine::Instantiate(layout, nullptr, false);
    return object ? &object->Need<engine::LineRenderer>() : nullptr;
}
}

void AimDisplay::Build(bool withHand) {
    line = MakeLine(GameConstDefine::BALL_ARC_PREFAB_PATH);
    if (!line) throw engine::Fault("Missing BallArc: a lane can't do without its aim line");
    if (withHand) band = MakeLine("Prefab/UI/DragHand");
}

void AimDisplay::ShowLine(const AimPreview& preview) {
    // The first point, which there always is, lies under the ball.
    line->points.assign(preview.points.begin() + 1, preview.points.end());
    engine::ApplyStyle(line->Owner(), preview.leavesLane ? "aim-gutter" : "aim-lane");
    line->Owner().SetActive(true);
}

void AimDisplay::HideLine() {
    if (line) line->Owner().SetActive(false);
}

void AimDisplay::ShowHand(Vec3 ball, Vec3 hand) {
    if (!band) return;
    band->Owner().SetActive(true);
    band->Owner().SetPosition(hand);
    const int count = Tuning().stickConnectLineResolution;
    band->points.clear();
    for (int i = 0; i < count; i++) band->points.push_back(engine::Lerp(ball, hand, float(i) / float(count)));
}

void AimDisplay::HideHand() {
    if (band) band->Owner().SetActive(false);
}

void AimDisplay::TurnHandTo(Vec3 eye) {
    if (!band || !band->Owner().IsActive()) return;
    engine::Object& hand = *band->Owner().Children().at(0);
    hand.SetRotation(engine::Quat::LookRotation(eye - hand.Position()));
}

}
