// What a ball gives to another one that uses it up.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"

namespace game {

// Those of a kind are one item, whose `exp` counts the others.
inline int CountOfExperienceBalls(const EquipItem& balls) { return balls.exp + 1; }

inline int OfferedExperience(const EquipItem& ball, const EquipmentData& config,
                             const EquipmentUpgradeData& row) {
    const int each = row.GetXpOffer(ball.level);
    return config.expBall ? CountOfExperienceBalls(ball) * each : ball.exp + each;
}

}
