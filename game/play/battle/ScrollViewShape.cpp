#include "game/play/battle/ScrollViewShape.h"

#include "common/tables/MatchTables.h"
#include "engine/base/Clock.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Need.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/UIPinShapePanel.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ScrollViewShape)
DEFINE_FIELDS(ScrollViewShape, interval)

// False if there is no such rack.
static bool AddRack(Object& parent, int id, const char* layout) {
    const auto& racks = Tables().PinSolutions();
    const auto rack = std::ranges::find(racks, id, &PinSolution::index);
    if (rack == racks.end()) return false;
    NeedInside<UIPinShapePanel>(NeedNew(layout, parent)).SetPointsPos(*rack);
    return true;
}

std::vector<int> ScrollViewShape::SetPinShape(Object& parent, int sceneId, const char* layout) {
    DestroyChildren(parent);
    const auto* scene = FindRow<SceneConfigData>(sceneId);
    if (!scene) return {};
    std::vector<int> shown;
    for (int id : scene->pinShape)
        if (AddRack(parent, id, layout)) shown.push_back(id);
    return shown;
}

void ScrollViewShape::Build() {
    Dispose();
    shapes = SetPinShape(Owner(), Player().LadderSceneId());
    top = 0;
    Place();
}

void ScrollViewShape::SetPinAnim() {
    Build();
    isRunning = shapes.size() > 1;
}

void ScrollViewShape::Dispose() {
    isRunning = false;
    settling.Kill();
}

void ScrollViewShape::SetSinglePinShape(int id) {
    if (shapes.empty()) Build();
    Dispose();
    constexpr float kSettleSeconds = 0.3f;
    auto found = std::ranges::find(shapes, id);
    if (found == shapes.end()) { // the match is on another lane: its rack comes after these
        if (!AddRack(Owner(), id, kCell)) return GameLog::LogErrorFormat("There is no rack {0}", id);
        if (!shapes.empty()) top = std::fmod(top, float(shapes.size())); // by the old count
        found = shapes.insert(shapes.end(), id);
    }
    // They run on until this one comes to the top again.
    const auto count = float(shapes.size()), place = float(found - shapes.begin());
    const float target = place + count * std::ceil((top - place) / count);
    settling = Tween::Number(*this, top, target, kSettleSeconds, [this](float now) {
        top = now;
        Place();
    });
}

void ScrollViewShape::OnUpdate() {
    constexpr float kCellsPerSecond = 2.5f;
    if (!isRunning) return;
    top += kCellsPerSecond * Clock::FrameDelta();
    Place();
}

void ScrollViewShape::Place() {
    const auto count = float(shapes.size()); // each is a child of this object
    for (int i = 0; i < int(Owner().Children().size()); i++) {
        float place = std::fmod(float(i) - top, count);
        if (place <= -1) place += count; // what has left at the top comes again from below
        Owner().Children()[i]->rect->SetAnchoredPosition({0, -place * interval});
    }
}

}
