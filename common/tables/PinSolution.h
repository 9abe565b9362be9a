// Where pins stand that don't form the usual triangle. Makers put them there with a tool of the game.
#pragma once
#include "engine/base/Fields.h"

namespace game {

inline constexpr engine::Vec3 kLayoutOrigin{0, 0, 10.9f}; // in the world

struct PinData {
    int id = 0;           // the pin's spot: see common/lane/PinSpots.h
    std::string pos;      // nothing reads this
    engine::Vec3 realPos; // of a pin that stands on no spot: its place from kLayoutOrigin
    FIELDS(id, pos, realPos)
};

struct PinSolution {
    int index = 0;
    std::vector<PinData> datas;
    std::string name;
    float distanceScale = 0; // nothing reads this

    int Key() const { return index; }

    FIELDS(index, datas, name, distanceScale)
};

}
