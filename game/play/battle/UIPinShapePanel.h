// A small picture of a rack: where its pins stand, and which have fallen.
#pragma once
#include "common/tables/PinSolution.h"
#include "game/ui/framework/View.h"

namespace game {

class UIPinShapePanel final : public View {
public:
    void SetPointsPos(const PinSolution& layout);
    // By masks: bit i is pin i.
    void SetPinStatus(int fallen);
    void SetHitPinStatus(int fallen); // of this throw: those that fell earlier stay marked

    COMPONENT_FIELDS()

private:
    engine::Object& Marker(std::size_t index);

    std::string marker = "Cell/PinMarker";
    float pinInterval = 32; // in canvas units; less when the rack wouldn't fit
};

}
