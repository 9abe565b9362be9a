/*
 * Adds up a ball's points from its table row, level step by level step, and looks up what its next
 * level costs. A table of member pointers lets one loop treat all four attributes alike. The
 * overload for an owned ball starts from the result for any ball of that kind, then adds its
 * classes, the points it has gained and the bonus of its next step, so a change to the first
 * overload reaches both.
 */
#include "common/rules/BallAttributes.h"

#include "common/records/CommonRecords.h"
#include "common/tables/GlobalConfigData.h"

namespace game {

AttributeScales AttributeScales::Of(const GlobalConfigData& config) {
    return {.minWeight = config.minWeight,
            .minSpeed = config.minSpeed,
            .minSize = config.minSize,
            .minTrail = config.minTrail,
            .maxSpeed = config.maxSpeed,
            .maxTrail = config.maxTrail};
}

namespace {

// Where the records keep one of the four attributes.
struct AttributeFields {
    EquipAttribute attribute;
    int EquipmentData::* begins;             // points at the lowest level
    std::vector<int> EquipmentData::* steps; // what each level adds
    int EquipItem::* owned;                  // points at the lowest level, and what was gained besides
    int EquipAttributeInfo::* base;
    int EquipAttributeInfo::* now;
    int EquipAttributeInfo::* highest;
    int EquipAttributeInfo::* next;
};
// All pointers of a column have the same type, so a row that mixes two attributes still compiles.
// The owned ball says volume where the tables say size.
constexpr AttributeFields kAttributeFields[] = {
    {EquipAttribute::Weight, &EquipmentData::weightShow, &EquipmentData::lvlupWeight, &EquipItem::weight,
     &EquipAttributeInfo::baseWeight, &EquipAttributeInfo::weight, &EquipAttributeInfo::maxWeight,
     &EquipAttributeInfo::curWeightAdd},
    {EquipAttribute::Speed, &EquipmentData::speedShow, &EquipmentData::lvlupSpeed, &EquipItem::speed,
     &EquipAttributeInfo::baseSpeed, &EquipAttributeInfo::speed, &EquipAttributeInfo::maxSpeed,
     &EquipAttributeInfo::curSpeedAdd},
    {EquipAttribute::Volume, &EquipmentData::sizeShow, &EquipmentData::lvlupSize, &EquipItem::volume,
     &EquipAttributeInfo::baseSize, &EquipAttributeInfo::size, &EquipAttributeInfo::maxSize,
     &EquipAttributeInfo::curSizeAdd},
    {EquipAttribute::Trail, &EquipmentData::trailShow, &EquipmentData::lvlupTrail, &EquipItem::trail,
     &EquipAttributeInfo::baseTrail, &EquipAttributeInfo::trail, &EquipAttributeInfo::maxTrail,
     &EquipAttributeInfo::curTrailAdd},
};

// A better class adds as much as the last level did.
int ClassStep(const std::vector<int>& levelSteps) { return levelSteps.empty() ? 0 : levelSteps.back(); }

}

// With a lowest level of 1, a highest of 4, 100 points at the start and steps of 5, 6 and 7, level
// 2 gives 105 now, 6 for the next level and 118 at most, before club bonus and classes.
EquipAttributeInfo ComputeAttributes(const EquipmentData& config, int level, int clubBonus,
                                     const AttributeScales& scales) {
    EquipAttributeInfo info;
    info.maxLevel = level >= config.maxLevel;
    info.clubBonus = clubBonus;
    info.scales = scales;
    const int levels = config.maxLevel - config.baseLevel;
    // Negative below the lowest level, where no step counts and none is next. At the highest level
    // it equals levels, which the loop never reaches, so the next step stays 0.
    const int reached = std::min(level - config.baseLevel, levels);
    const int classes = std::max(0, int(config.upgradeQuality) - int(config.equipQuality));
    for (const AttributeFields& each : kAttributeFields) {
        const std::vector<int>& steps = config.*each.steps;
        info.*each.base = config.*each.begins;
        info.*each.now = config.*each.begins + clubBonus;
        info.*each.highest = config.*each.begins + classes * ClassStep(steps);
        for (int i = 0; i < std::min(levels, int(steps.size())); i++) {
            info.*each.highest += steps[i];
            if (i < reached) info.*each.now += steps[i];
            if (i == reached) info.*each.next = steps[i];
        }
    }
    return info;
}

EquipAttributeInfo ComputeAttributes(const EquipmentData& config, const EquipItem& ball, int clubBonus,
                                     const AttributeScales& scales) {
    constexpr int kMost = 10'000; // of each number that a server sends: sums of them fit an int
    EquipAttributeInfo info = ComputeAttributes(config, ball.level, clubBonus, scales);
    const int classes = std::max(0, std::clamp(ball.quality, 0, kMost) - int(config.equipQuality));
    // Levels come first: a ball goes on to a better class only from its highest level.
    const bool isNextStepAClass = info.maxLevel && ball.quality < int(config.upgradeQuality);
    const bool hasNextStep = isNextStepAClass || !info.maxLevel;
    for (const AttributeFields& each : kAttributeFields) {
        const int classStep = ClassStep(config.*each.steps);
        // The owned number includes the points of the lowest level, which are counted already: 112
        // owned with 100 at the start adds 12.
        const int gained = std::max(0, std::clamp(ball.*each.owned, 0, kMost) - config.*each.begins);
        const bool getsBonus = hasNextStep && ball.curAttr == each.attribute;
        const int bonus = getsBonus ? std::clamp(ball.curAttrValue, 0, kMost) : 0;
        info.*each.now += gained + classes * classStep;
        // Classes are left out here, since the first overload has counted them up to
        // upgradeQuality.
        info.*each.highest += gained + bonus;
        if (isNextStepAClass) info.*each.next = classStep;
        info.*each.next += bonus;
    }
    return info;
}

std::optional<LevelStep> NextLevel(const EquipmentData& config, int level) {
    if (level < config.baseLevel || level >= config.maxLevel) return {};
    // The check above keeps this from being negative, which the cast would turn into a huge index.
    const auto step = std::size_t(level - config.baseLevel);
    if (step >= config.lvlupNum.size() || step >= config.lvlupCoin.size()) return {};
    return LevelStep{config.lvlupNum[step], config.lvlupCoin[step]};
}

}
