// Each league of the ladder has balls of its own, which players find under the reward cards in its hall.
#pragma once
#include "common/tables/EquipmentTables.h"

namespace game {

inline std::vector<const EquipmentData*> BallsOfLeague(const std::vector<EquipmentData>& rows, int league) {
    std::vector<const EquipmentData*> balls;
    for (const EquipmentData& row : rows)
        if (row.equipType == EquipType::Ball && !row.isPackageBall && row.unlockEloId == league)
            balls.push_back(&row);
    return balls;
}

}
