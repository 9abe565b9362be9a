// What the player's equipment is worth by the loaded tables. Unknown items have none of it.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/rules/BallAttributes.h"
#include "engine/math/Vectors.h"

namespace game {

EBallType GetBallType(const EquipItem& item); // Weight for anything but a known ball
EquipQuality ClassOf(const EquipItem& item);  // its own: that of its row, or a better one
bool EnableEffect(const EquipItem& item);
std::optional<LevelStep> NextLevel(const EquipItem& ball); // nothing at the highest
bool CanLevelUp(const EquipItem& ball);                    // it has the experience for its next level

EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config, int level, int clubBonus);
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config); // of a ball that nobody owns yet

// Of somebody's ball in play, with the bonus of their club. Without one named, of the player's own.
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item, const std::optional<ClubInfo>& club);
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item);

// Size, weight, speed, aim, trail.
std::array<int, 5> GetPoints(const EquipItem& ball);

// One that nobody owns, to play with.
EquipItem InitEquipItemFromConfig(int level, const EquipmentData& config);

namespace GameUtil {

engine::Color GetBallTrailColor(EBallType type);

// Comparisons for std::sort, by class and then by id.
bool SortEquipItemAscend(const EquipItem& l, const EquipItem& r);
bool SortEquipItemDescend(const EquipItem& l, const EquipItem& r);
bool SortEquipmentDataAscend(const EquipmentData& l, const EquipmentData& r);
bool SortEquipmentDataDescend(const EquipmentData& l, const EquipmentData& r);

}

}
