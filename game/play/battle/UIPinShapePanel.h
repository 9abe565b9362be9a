// A small picture of a rack: where its pins stand, and which have fallen.
#pragma once
#include "common/tables/PinSolution.h"
#include "game/ui/framework/View.h"

namespace game {

class UIPinShapePanel final : public View {
public:
    void SetPointsPos(const PinSolution& layout); // where the pins stand
    // ---- which pins have fallen, as a mask: bit i is pin i
    void SetPinStatus(int fallen);    // all others stand
    void SetHitPinStatus(int fallen); // in this throw; the others stay as they are

    COMPONENT_FIELDS()

private:
    engine::Object& Marker(std::size_t index);

    std::string marker = "Cell/PinMarker"; // the layout of a pin
    float pinInterval = 32;                // canvas units between neighbours; less when the rack wouldn't fit
};

}
