#include "game/play/battle/ScrollViewShape.h"

#include "engine/base/Clock.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/UIPinShapePanel.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ScrollViewShape)
DEFINE_FIELDS(ScrollViewShape, interval)

namespace {

// Players of the league pick their lane; classic ones get that of their rating.
int SceneOfPlayer() {
    const UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    if (player.tag == 1) return Module<MatchInfoKeeper>::Instance()->sceneId;
    if (player.tag != 0) return -1;
    const GameDataHub& hub = *Module<GameDataHub>::Instance();
    const auto* band = hub.GetData<EloData>(hub.GetEloDataId(player.eloScore));
    return band ? band->sceneId : -1;
}

}

void ScrollViewShape::Build(int sceneId) {
    Dispose();
    const GameDataHub& hub = *Module<GameDataHub>::Instance();
    const auto* scene = hub.GetData<SceneConfigData>(sceneId);
    shapes = scene ? scene->pinShape : std::vector<int>();
    DestroyChildren(Owner());
    for (int id : shapes) {
        Object* cell = Instantiate("Cell/PinShape", &Owner());
        if (!cell) return;
        const auto layout = std::ranges::find(hub.PinSolutions(), id, &PinSolution::index);
        if (layout != hub.PinSolutions().end()) cell->GetInChildren<UIPinShapePanel>()->SetPointsPos(*layout);
    }
    top = 0;
    Place();
}

void ScrollViewShape::SetPinShape(int sceneId) { Build(sceneId); }

void ScrollViewShape::SetPinAnim() {
    Build(SceneOfPlayer());
    isRunning = shapes.size() > 1;
}

void ScrollViewShape::Dispose() {
    isRunning = false;
    settling.Kill();
}

void ScrollViewShape::SetSinglePinShape(int id) {
    if (shapes.empty()) Build(SceneOfPlayer());
    Dispose();
    const auto found = std::ranges::find(shapes, id);
    if (found == shapes.end()) return GameLog::LogErrorFormat("未知的瓶子摆放方案：Id: {0}", id);
    // On to where it comes next.
    const auto count = float(shapes.size()), place = float(found - shapes.begin());
    const float target = place + count * std::ceil((top - place) / count);
    settling = Tween::Number(*this, top, target, 0.3f, [this](float now) {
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
    const auto count = float(shapes.size());
    for (int i = 0; i < int(Owner().Children().size()); i++) {
        float place = std::fmod(float(i) - top, count);
        if (place <= -1) place += count; // what has left at the top comes again from below
        Owner().Children()[i]->rect->SetAnchoredPosition({0, -place * interval});
    }
}

}
