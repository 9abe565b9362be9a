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

// A rack as it is drawn if there is room for it.
struct Picture {
    std::vector<Vec2> places;   // of the pins. The tables' racks have ten, each on a spot of its own.
    Vec2 alsoShown;             // a point that has to be in the picture, too
    float scale = 1;            // from these places to canvas units
    bool shrinksMarkers = true; // where there is less room; else their numbers stay readable
};

Picture OnGrid(const PinSolution& layout, float pinInterval) {
    Picture picture;
    const std::vector<Vec3> spots = InitPinsPos(pinInterval);
    for (int i = 0; i < int(layout.datas.size()); i++)
        if (auto spot = ParsePinPos(spots, layout, i)) picture.places.push_back({spot->x, spot->z});
    if (!picture.places.empty()) picture.alsoShown = picture.places[0];
    return picture;
}

// In metres from a point that is shown, too. The nearest two pins are as far apart as on the grid.
Picture Anywhere(const PinSolution& layout, float pinInterval) {
    Picture picture{.shrinksMarkers = false};
    float gap = std::numeric_limits<float>::max();
    for (const PinData& pin : layout.datas) {
        const Vec2 place{pin.realPos.x, pin.realPos.z};
        for (Vec2 other : picture.places) gap = std::min(gap, (place - other).Length());
        picture.places.push_back(place);
    }
    picture.scale = pinInterval / gap;
    return picture;
}

Picture PictureOf(const PinSolution& layout, float pinInterval) {
    const bool isOnGrid = std::ranges::all_of(layout.datas, [](auto& pin) { return pin.realPos == Vec3(); });
    return isOnGrid ? OnGrid(layout, pinInterval) : Anywhere(layout, pinInterval);
}

}

// Made when it is first needed.
Object& UIPinShapePanel::Marker(std::size_t index) {
    while (Owner().Children().size() <= index) {
        if (Object* number = NeedNew(marker, Owner()).Find("number"))
            number->Need<Text>().SetText(std::to_string(Owner().Children().size()));
    }
    return *Owner().Children()[index];
}

void UIPinShapePanel::SetPointsPos(const PinSolution& layout) {
    const Picture picture = PictureOf(layout, pinInterval);
    const std::vector<Vec2>& places = picture.places;
    if (places.empty()) return GameLog::LogError("The rack has no pins");

    Vec2 low = picture.alsoShown, high = low; // corners of the box around all of it
    for (Vec2 place : places) {
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    const Vec2 room = Owner().rect->Size(), size = high - low;
    float scale = picture.scale;
    if (size.x > 0) scale = std::min(scale, room.x / size.x);
    if (size.y > 0) scale = std::min(scale, room.y / size.y);
    const float markerScale = picture.shrinksMarkers ? scale : 1;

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
