// What a ball's four attributes are at its level.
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

// The points of a ball's attributes, and the figures that players see and physics uses.
struct EquipAttributeInfo {
    int weight = 0, speed = 0, size = 0, trail = 0;
    bool maxLevel = false;
    int curWeightAdd = 0, curSpeedAdd = 0, curSizeAdd = 0,
        curTrailAdd = 0;                                        // what the next level or class adds
    int maxWeight = 0, maxSpeed = 0, maxSize = 0, maxTrail = 0; // at the best level and class
    int clubBonus = 0;                                          // in the current values, not in the highest
    int baseWeight = 0, baseSpeed = 0, baseSize = 0, baseTrail = 0;
    AttributeScales scales;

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
    float RealTotalSpeed() const { return GetRealSpeed(scales.maxSpeed); } // of the scale's upper end
    float RealTotalTrail() const { return GetRealTrail(scales.maxTrail); }
};

// What a ball's next level takes.
struct LevelStep {
    int exp = 0, coin = 0;
};
// Nothing at the highest level, or where the table ends before it.
std::optional<LevelStep> NextLevel(const EquipmentData& config, int level);

// By its row alone. `clubBonus` is the attributeAdd of the player's club, 0 without one.
EquipAttributeInfo ComputeAttributes(const EquipmentData& config, int level, int clubBonus,
                                     const AttributeScales& scales);
// Of an owned ball, whose current values include its class, and what it has gained besides.
EquipAttributeInfo ComputeAttributes(const EquipmentData& config, const EquipItem& ball, int clubBonus,
                                     const AttributeScales& scales);

}
