// The balls that a league brings: those under the cards of its hall.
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
