#include "game/play/battle/UIPinShapePanel.h"

#include "common/lane/PinSpots.h"
#include "common/lane/ThrowUtil.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"
#include "game/ui/framework/transition/Transition.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UIPinShapePanel)
DEFINE_FIELDS(UIPinShapePanel, marker, pinInterval)

namespace {

// Whether the pins stand anywhere, and not on the grid of a rack.
bool IsFree(const PinSolution& layout) {
    return std::ranges::any_of(layout.datas, [](const PinData& pin) { return pin.realPos != Vec3(); });
}

// In units of the canvas on the grid, and in metres where the pins stand anywhere.
std::vector<Vec2> PlacesOf(const PinSolution& layout, float pinInterval) {
    std::vector<Vec2> places;
    if (IsFree(layout)) {
        for (const PinData& pin : layout.datas) places.push_back({pin.realPos.x, pin.realPos.z});
        return places;
    }
    const std::vector<Vec3> spots = InitPinsPos(pinInterval);
    for (int i = 0; i < int(layout.datas.size()); i++)
        if (auto spot = ParsePinPos(spots, layout, i)) places.push_back({spot->x, spot->z});
    return places;
}

float SmallestGap(const std::vector<Vec2>& places) {
    float gap = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < places.size(); i++)
        for (std::size_t other = 0; other < i; other++)
            gap = std::min(gap, (places[i] - places[other]).Length());
    return gap;
}

}

// Made when it is first needed.
Object& UIPinShapePanel::Marker(std::size_t index) {
    while (Owner().Children().size() <= index) {
        Object* pin = Instantiate(marker, &Owner());
        if (!pin) throw Fault("no layout for a pin: " + marker);
        if (Object* number = pin->Find("number"))
            number->Need<Text>().SetText(std::to_string(Owner().Children().size()));
    }
    return *Owner().Children()[index];
}

void UIPinShapePanel::SetPointsPos(const PinSolution& layout) {
    const std::vector<Vec2> places = PlacesOf(layout, pinInterval);
    if (places.empty()) return GameLog::LogError("The rack has no pins");

    const bool isFree = IsFree(layout);
    // The box around all pins. Where they stand anywhere, the point from which their places count is in it,
    // too.
    Vec2 low = isFree ? Vec2() : places[0], high = low;
    for (Vec2 place : places) {
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    // The nearest pins are as far apart as on the grid, unless the picture would be too large.
    const Vec2 room = Owner().rect->Size(), size = high - low;
    float scale = isFree ? pinInterval / SmallestGap(places) : 1;
    if (size.x > 0) scale = std::min(scale, room.x / size.x);
    if (size.y > 0) scale = std::min(scale, room.y / size.y);
    const float markerScale = isFree ? 1 : scale; // numbers stay readable however far the pins stand apart

    const std::size_t markers = std::max(places.size(), Owner().Children().size());
    for (std::size_t i = 0; i < markers; i++) {
        Object& object = Marker(i);
        const bool isUsed = i < places.size();
        object.SetActive(isUsed);
        if (!isUsed) continue;
        object.rect->SetAnchoredPosition((places[i] - (low + high) / 2) * scale);
        object.SetLocalScale({markerScale, markerScale, 1});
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
