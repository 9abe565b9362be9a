#pragma once
#include "common/lane/ThrowUtil.h"

// A split: the head pin is down, and the standing pins fall into groups that aren't neighbours. `fallen` has
// a bit for each pin. `areNeighbours` gets the way from one pin to another, in gaps of the rack.
template <class AreNeighbours> bool IsSplit(int fallen, const AreNeighbours& areNeighbours) {
    using namespace game;
    constexpr int kAllPins = (1 << kPinCount) - 1, kHeadPin = 1;
    const int standing = kAllPins & ~fallen;
    if ((fallen & kHeadPin) == 0 || standing == 0) return false;
    const auto has = [](int pins, int pin) { return pins >> pin & 1; };
    const auto place = [](int pin) { return GameUtil::GetPinPosition({}, {}, pin, 1); };
    int reached = standing & -standing; // the first one
    for (int before = 0; before != reached;) {
        before = reached;
        for (int one = 0; one < kPinCount; one++)
            for (int other = 0; other < kPinCount; other++)
                if (has(reached, one) && has(standing, other) && areNeighbours(place(one) - place(other)))
                    reached |= 1 << other;
    }
    return reached != standing;
}
