#pragma once
#include "common/lane/ThrowUtil.h"

// Whether the head pin is down, and what is left doesn't hang together: from one of the pins, not all others
// are reached by neighbours. All pins are bits of a number. `areNeighbours`: of the ways between two pins,
// measured in gaps of the rack.
template <class AreNeighbours> bool IsSplit(int fallen, const AreNeighbours& areNeighbours) {
    constexpr int kAllPins = (1 << game::kPinCount) - 1, kHeadPin = 1;
    const int standing = kAllPins & ~fallen;
    if ((fallen & kHeadPin) == 0 || standing == 0) return false;
    const auto place = [](int pin) { return game::GameUtil::GetPinPosition({}, {}, pin, 1); };
    int reached = standing & -standing; // the first one
    for (int before = 0; before != reached;) {
        before = reached;
        for (int one = 0; one < game::kPinCount; one++)
            for (int other = 0; other < game::kPinCount; other++)
                if ((reached >> one & 1) && (standing >> other & 1) &&
                    areNeighbours(place(one) - place(other)))
                    reached |= 1 << other;
    }
    return reached != standing;
}
