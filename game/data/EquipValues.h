// What the loaded tables say about balls and pins: their class, attributes and next steps. Items that the
// tables don't know have none of it.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/rules/BallAttributes.h"
#include "engine/math/Vectors.h"

namespace game {

EBallType GetBallType(const EquipItem& item); // Weight for anything but a known ball
EquipQuality ClassOf(const EquipItem& item);  // that of its row; materials may have raised a ball above it
bool EnableEffect(const EquipItem& item);     // whether the ball's level is high enough for its effect

// ---- what makes a ball better
std::optional<LevelStep> NextLevel(const EquipItem& ball); // nothing at the top level
bool CanLevelUp(const EquipItem& ball);                    // it has the experience for its next level

// The next level, for experience; or at the top level the next class, for materials.
struct BallStep {
    int materialId = 0; // 0: it is a level
    int has = 0, needs = 0, coins = 0;
    bool IsClass() const { return materialId > 0; }
    bool IsReady() const { return has >= needs; }
};
std::optional<BallStep> NextStep(const EquipItem& ball); // nothing for a ball that can't get any better
int CountBallsToSee();     // for red dots: the new balls, and those with the experience for their next level
bool HasAllOf(int ballId); // the ball has all experience up to its top level: further ones become coins

// ---- attributes, such as weight and speed. The rank of its owner's club may add a bonus to them.
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config, int level, int clubBonus);
EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config); // of a ball that nobody owns yet
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item, const std::optional<ClubInfo>& club);
EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item); // with the bonus of the player's own club

std::array<int, 5> GetPoints(const EquipItem& ball); // by EquipAttribute; Aim does nothing, and isn't shown

// A ball that nobody owns, for plays that bring their own.
EquipItem InitEquipItemFromConfig(int level, const EquipmentData& config);

namespace GameUtil {

engine::Color GetBallTrailColor(EBallType type);

// For std::sort: whether `l` comes before `r`, by class and then by id.
bool SortEquipItemAscend(const EquipItem& l, const EquipItem& r);
bool SortEquipItemDescend(const EquipItem& l, const EquipItem& r);
bool SortEquipmentDataAscend(const EquipmentData& l, const EquipmentData& r);
bool SortEquipmentDataDescend(const EquipmentData& l, const EquipmentData& r);

}

}
