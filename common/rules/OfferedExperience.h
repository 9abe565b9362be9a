// What a ball gives to another one that uses it up.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"

namespace game {

// Experience balls of a kind are one item, whose `exp` counts the others.
inline int OfferedExperience(const EquipItem& ball, const EquipmentData& config,
                             const EquipmentUpgradeData& row) {
    const int each = row.GetXpOffer(ball.level);
    return config.expBall ? (ball.exp + 1) * each : ball.exp + each;
}

}
