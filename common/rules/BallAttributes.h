// What a ball's four attributes (weight, speed, size, trail) are at its level, and what its next level takes.
// Tables and records count them in points; players read figures such as kilometres an hour, and the formulas
// of a throw need those, too.
#pragma once
#include "common/tables/EquipmentTables.h"

#include <optional>

namespace game {

struct EquipItem;
struct GlobalConfigData;

// Where the scales of the attributes begin and end, in points.
struct AttributeScales {
    int minWeight = 0, minSpeed = 0, minSize = 0, minTrail = 0;
    int maxSpeed = 0, maxTrail = 0;
    static AttributeScales Of(const GlobalConfigData& config);
};

struct EquipAttributeInfo {
    // In points: now, with the bonus of the player's club
    int weight = 0, speed = 0, size = 0, trail = 0;
    int clubBonus = 0;
    // What the next level or class adds
    int curWeightAdd = 0, curSpeedAdd = 0, curSizeAdd = 0, curTrailAdd = 0;
    // At the highest level and class, without the bonus
    int maxWeight = 0, maxSpeed = 0, maxSize = 0, maxTrail = 0;
    // At the lowest level, without the bonus
    int baseWeight = 0, baseSpeed = 0, baseSize = 0, baseTrail = 0;

    bool maxLevel = false; // the ball is at its highest level
    AttributeScales scales;

    // ---- the figures that players read

    float GetRealWeight(int points) const { return float(points - scales.minWeight) * 0.5f + 16; }
    float GetRealSpeed(int points) const { return float(points - scales.minSpeed) * 0.25f + 50; }
    float GetRealSize(int points) const { return float(points - scales.minSize) / 3 + 24; }
    float GetRealTrail(int points) const { return float(points - scales.minTrail) / 3 + 40; }

    float RealWeight() const { return GetRealWeight(weight); }
    float RealSpeed() const { return GetRealSpeed(speed); }
    float RealSize() const { return GetRealSize(size); }
    float RealTrail() const { return GetRealTrail(trail); }
    float RealMaxSpeed() const { return GetRealSpeed(maxSpeed); }
    float RealMaxSize() const { return GetRealSize(maxSize); }
    float RealMaxTrail() const { return GetRealTrail(maxTrail); }
    float RealTotalSpeed() const { return GetRealSpeed(scales.maxSpeed); } // at the scale's upper end
    float RealTotalTrail() const { return GetRealTrail(scales.maxTrail); }
};

// `config`: the ball's row. `clubBonus`: ClubBuffData::attributeAdd of the player's club, 0 without one.
// Any ball of this kind:
EquipAttributeInfo ComputeAttributes(const EquipmentData& config, int level, int clubBonus,
                                     const AttributeScales& scales);
// A ball that somebody owns, with its class and the points that it has gained:
EquipAttributeInfo ComputeAttributes(const EquipmentData& config, const EquipItem& ball, int clubBonus,
                                     const AttributeScales& scales);

// What a ball needs to reach the next level.
struct LevelStep {
    int exp = 0, coin = 0;
};
// Nothing at the highest level, or where the table ends before it.
std::optional<LevelStep> NextLevel(const EquipmentData& config, int level);

}
