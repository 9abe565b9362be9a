// Rows of the design tables about balls and pins: what they are, how they get better, and what of. Texts
// called name, description or the like are keys of translated texts; icon, resource and model name assets.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

enum class EquipType { Ball, Pin, Fragment };
enum class UnlockType { ELO, OTHER };

// A ball or a set of pins.
struct EquipmentData {
    int id = 0;
    std::string name;
    EquipType equipType{};
    bool isInfinite = false;       // nothing reads this
    EquipQuality equipQuality{};   // the class
    EquipQuality upgradeQuality{}; // the best class that it can get into
    // Attributes at baseLevel, in points
    int weightShow = 0, speedShow = 0, sizeShow = 0, aim = 0, trailShow = 0;
    float coinAdd = 0;           // 0.1: a victory with it brings 10 % more coins
    std::string icon, iconAfter; // iconAfter: in a better class
    // Of pins: three offers, each for so many hours and such a price
    std::vector<int> duration;
    std::vector<CostType> costType;
    std::vector<int> cost;
    std::string resource;     // ball model, or texture of the pins
    bool expBall = false;     // it is only there to be used up for other balls
    std::string pinWeightDes; // text that describes the weight of the pins
    std::string pinModel;
    EBallType ballType{}; // its strongest attribute
    int baseLevel = 0, maxLevel = 0;
    int unlockEffLevel = 0; // the level from which on the ball has its special look
    // One entry for each step from baseLevel on: points that it adds, and experience and coins it takes
    std::vector<int> lvlupWeight, lvlupSpeed, lvlupSize, lvlupTrail;
    std::vector<int> lvlupNum, lvlupCoin;
    int unlockEloId = 0;         // the league that brings it: an EloData id
    int ballWorth = 0;           // coins in place of one more, once nothing can improve the ball
    bool isPackageBall = false;  // players only see it in lists once they have it
    std::string unlockCondition; // text that says how to get it, for UnlockType::OTHER
    UnlockType unlockType{};
    int sortWeight = 0; // its place in lists

    bool EnableEffect() const { return baseLevel >= unlockEffLevel; } // a new ball has its special look

    FIELDS(id, name, equipType, isInfinite, equipQuality, upgradeQuality, weightShow, speedShow, sizeShow,
           aim, trailShow, coinAdd, icon, iconAfter, duration, costType, cost, resource, expBall,
           pinWeightDes, pinModel, ballType, baseLevel, maxLevel, unlockEffLevel, lvlupWeight, lvlupSpeed,
           lvlupSize, lvlupTrail, lvlupNum, lvlupCoin, unlockEloId, ballWorth, isPackageBall, unlockCondition,
           unlockType, sortWeight)
};

// How balls of one class get better.
struct EquipmentUpgradeData {
    int id = 0;
    EquipQuality quality{};
    // One entry for each level, the first for level 1
    std::vector<int> xpOffer;                // experience that a ball gives when it is used up
    std::vector<int> xpRequire, levelUpCoin; // unused: the ball's own lvlupNum and lvlupCoin count
    int materialId = 0, materialNeed = 0; // what the next class takes: so much of this UpgradeMaterialData,
    int upgradeCoin = 0;                  // and coins
    std::vector<int> attrAdd;             // bonus points of each level

    int GetXpOffer(int level) const; // 0 for a level that isn't in the table
    // The same for the two unused ones, but that is logged as an error.
    int GetXpRequire(int level) const;
    int GetLevelUpCost(int level) const;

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

// Shards, of which so many make a ball: this one or, of common shards, any ball of a class.
struct FragmentData {
    int id = 0;
    std::string name, icon;
    bool isCommon = false;
    int equipmentId = 0; // the ball; of common shards the class
    int compoundNum = 0; // how many a ball takes
    EquipQuality equipQuality{};
    FIELDS(id, name, icon, isCommon, equipmentId, compoundNum, equipQuality)
};

}
