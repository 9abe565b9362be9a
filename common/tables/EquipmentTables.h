// Balls and pins: what they are, how they grow, and what they are made of.
// Texts called name, description or the like are keys of translated texts.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

enum class EquipType { Ball, Pin, Fragment };
enum class UnlockType { ELO, OTHER };

struct EquipmentData {
    int id = 0;
    std::string name;
    EquipType equipType{};
    bool isInfinite = false;
    EquipQuality equipQuality{};
    EquipQuality upgradeQuality{}; // the highest that upgrades reach
    int weightShow = 0, speedShow = 0, sizeShow = 0, aim = 0, trailShow = 0; // at baseLevel
    float coinAdd = 0;                                                       // 0.1: 10 % more coins
    std::string icon, iconAfter;
    // Pins: three offers, in hours
    std::vector<int> duration;
    std::vector<CostType> costType;
    std::vector<int> cost;
    std::string resource; // ball model, or texture of the pins
    bool expBall = false;
    std::string pinWeightDes;
    std::string pinModel;
    EBallType ballType{};
    int baseLevel = 0, maxLevel = 0;
    int unlockEffLevel = 0;
    // One entry for each step from baseLevel up to maxLevel
    std::vector<int> lvlupWeight, lvlupSpeed, lvlupSize, lvlupTrail;
    std::vector<int> lvlupNum, lvlupCoin; // experience and coins
    int unlockEloId = 0;
    int ballWorth = 0;          // coins for one more than the top level takes
    bool isPackageBall = false; // not listed until owned
    std::string unlockCondition;
    UnlockType unlockType{};
    int sortWeight = 0;

    bool EnableEffect() const { return baseLevel >= unlockEffLevel; }

    FIELDS(id, name, equipType, isInfinite, equipQuality, upgradeQuality, weightShow, speedShow, sizeShow,
           aim, trailShow, coinAdd, icon, iconAfter, duration, costType, cost, resource, expBall,
           pinWeightDes, pinModel, ballType, baseLevel, maxLevel, unlockEffLevel, lvlupWeight, lvlupSpeed,
           lvlupSize, lvlupTrail, lvlupNum, lvlupCoin, unlockEloId, ballWorth, isPackageBall, unlockCondition,
           unlockType, sortWeight)
};

// Experience and costs of one quality.
struct EquipmentUpgradeData {
    int id = 0;
    EquipQuality quality{};
    // One entry for each level, the first for level 1
    std::vector<int> xpOffer, xpRequire, levelUpCoin;
    int materialId = 0, materialNeed = 0;
    int upgradeCoin = 0;
    std::vector<int> attrAdd;

    int GetXpOffer(int level) const;     // 0 for a level outside the table
    int GetXpRequire(int level) const;   // the same, and logged
    int GetLevelUpCost(int level) const; // the same

    FIELDS(id, quality, xpOffer, xpRequire, levelUpCoin, materialId, materialNeed, upgradeCoin, attrAdd)
};

struct QualityData {
    int id = 0; // an EquipQuality
    std::string qualityName, qualityBallName;
    FIELDS(id, qualityName, qualityBallName)
};

struct UpgradeMaterialData {
    int id = 0;
    std::string name, description;
    EquipQuality quality{};
    std::string icon;
    FIELDS(id, name, description, quality, icon)
};

struct FragmentData {
    int id = 0;
    std::string name, icon;
    bool isCommon = false;
    int equipmentId = 0; // the ball it makes; of a common fragment the quality
    int compoundNum = 0;
    EquipQuality equipQuality{};
    FIELDS(id, name, icon, isCommon, equipmentId, compoundNum, equipQuality)
};

}
