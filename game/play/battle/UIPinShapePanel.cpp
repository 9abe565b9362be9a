#include "game/play/battle/UIPinShapePanel.h"

#include "common/lane/PinSpots.h"
#include "common/lane/ThrowUtil.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/transition/Transition.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIPinShapePanel)
DEFINE_FIELDS(UIPinShapePanel, marker, pinInterval)

Object& UIPinShapePanel::Marker(std::size_t index) {
    while (Owner().Children().size() <= index) Instantiate(marker, &Owner());
    return *Owner().Children()[index];
}

void UIPinShapePanel::SetPointsPos(const PinSolution& layout) {
    const std::vector<Vec3> spots = InitPinsPos(pinInterval);
    std::vector<Vec2> places;
    for (int i = 0; i < int(layout.datas.size()); i++)
        if (auto spot = ParsePinPos(spots, layout, i)) places.push_back({spot->x, spot->z});
    if (places.empty()) return GameLog::LogError("瓶子方案为空");

    Vec2 low = places[0], high = places[0];
    for (Vec2 place : places) {
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    const Vec2 box = Owner().rect->Size(), size = high - low;
    float scale = 1;
    if (size.x > box.x) scale = box.x / size.x;
    if (size.y > box.y) scale = std::min(scale, box.y / size.y);
    for (std::size_t i = 0; i < std::max(places.size(), Owner().Children().size()); i++) {
        Object& object = Marker(i);
        object.SetActive(i < places.size());
        if (i >= places.size()) continue;
        object.rect->SetAnchoredPosition((places[i] - (low + high) / 2) * scale);
        object.SetLocalScale({scale, scale, 1});
    }
}

void UIPinShapePanel::SetPinStatus(int fallen) {
    for (std::size_t i = 0; i < Owner().Children().size(); i++)
        ApplyStyle(Marker(i), GameUtil::IsBitMasked(fallen, int(i)) ? "pin-down" : "pin-up");
}

void UIPinShapePanel::SetHitPinStatus(int fallen) {
    for (std::size_t i = 0; i < Owner().Children().size(); i++) {
        if (!GameUtil::IsBitMasked(fallen, int(i))) continue;
        ApplyStyle(Marker(i), "pin-down");
        if (auto* hit = Marker(i).GetInChildren<MonoTransition>()) hit->Play();
    }
}

}
