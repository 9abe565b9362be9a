// Where the pins stand when it isn't the ten-pin triangle.
#pragma once
#include "engine/base/Fields.h"

namespace game {

struct PinData {
    int id = 0; // a spot, from 0 to 60, of the grid around the rack's centre
    std::string pos;
    engine::Vec3 realPos; // from (0, 0, 10.9), for layouts placed freely
    FIELDS(id, pos, realPos)
};

struct PinSolution {
    int index = 0;
    std::vector<PinData> datas;
    std::string name;
    float distanceScale = 0;

    int Key() const { return index; }

    FIELDS(index, datas, name, distanceScale)
};

}
