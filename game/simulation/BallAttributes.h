// What a ball's four attributes are at its level.
#pragma once
#include "game/data/tables/EquipmentTables.h"
#include "game/net/records/CommonRecords.h"

namespace game {

// Of an owned ball. `clubBonus` is the attributeAdd of the player's club, 0 without one.
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config, int level, int clubBonus);
// Of a ball that nobody owns yet.
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config);

// Of the player's own balls in play, with the bonus of their club: an attributeAdd, 0 without one.
inline int clubAttributeBonus = 0;
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item); // zeros for an unknown ball

namespace GameUtil {
engine::Color GetBallTrailColor(EBallType type);
}

}
