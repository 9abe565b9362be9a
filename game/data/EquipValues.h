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

// What betters a ball next: experience for a level, and at the top level materials for a class.
struct BallStep {
    int materialId = 0; // 0: a level
    int has = 0, needs = 0, coins = 0;
    bool IsClass() const { return materialId > 0; }
    bool IsReady() const { return has >= needs; }
};
std::optional<BallStep> NextStep(const EquipItem& ball); // nothing for one that can't get any better
int CountBallsToSee();     // in red dots: the new ones, and those with enough experience for their next level
bool HasAllOf(int ballId); // the player has what it needs up to its top level; another one becomes coins

EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config, int level, int clubBonus);
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config); // of a ball that nobody owns yet

// Of somebody's ball in play, with the bonus of their club. Without one named, of the player's own.
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item, const std::optional<ClubInfo>& club);
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item);

std::array<int, 5> GetPoints(const EquipItem& ball); // by EquipAttribute; Aim does nothing and isn't shown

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
