#include "common/rules/BallAttributes.h"

#include "common/records/CommonRecords.h"
#include "common/tables/GlobalConfigData.h"

namespace game {

AttributeScales AttributeScales::Of(const GlobalConfigData& config) {
    return {config.minWeight, config.minSpeed, config.minSize,
            config.minTrail,  config.maxSpeed, config.maxTrail};
}

// A better class adds as much as the last level did.
static int ClassStep(const std::vector<int>& levelSteps) {
    return levelSteps.empty() ? 0 : levelSteps.back();
}

EquipAttributeInfo ComputeAttributes(const EquipmentData& config, int level, int clubBonus,
                                     const AttributeScales& scales) {
    EquipAttributeInfo info;
    info.scales = scales;
    info.clubBonus = clubBonus;
    const int levels = config.maxLevel - config.baseLevel, done = std::min(level - config.baseLevel, levels);
    const int classes = std::max(0, int(config.upgradeQuality) - int(config.equipQuality));
    const auto compute = [&](int show, const std::vector<int>& steps, int& base, int& now, int& max,
                             int& next) {
        base = show;
        now = show + clubBonus;
        max = show + classes * ClassStep(steps);
        for (int i = 0; i < std::min(levels, int(steps.size())); i++) {
            max += steps[i];
            if (i < done) now += steps[i];
            if (i == done) next = steps[i];
        }
    };
    compute(config.weightShow, config.lvlupWeight, info.baseWeight, info.weight, info.maxWeight,
            info.curWeightAdd);
    compute(config.speedShow, config.lvlupSpeed, info.baseSpeed, info.speed, info.maxSpeed, info.curSpeedAdd);
    compute(config.sizeShow, config.lvlupSize, info.baseSize, info.size, info.maxSize, info.curSizeAdd);
    compute(config.trailShow, config.lvlupTrail, info.baseTrail, info.trail, info.maxTrail, info.curTrailAdd);
    info.maxLevel = level >= config.maxLevel;
    return info;
}

EquipAttributeInfo ComputeAttributes(const EquipmentData& config, const EquipItem& ball, int clubBonus,
                                     const AttributeScales& scales) {
    EquipAttributeInfo info = ComputeAttributes(config, ball.level, clubBonus, scales);
    constexpr int kMost = 10'000; // of what a server may say
    const int classes = std::max(0, std::clamp(ball.quality, 0, kMost) - int(config.equipQuality));
    const bool rises = info.maxLevel && ball.quality < int(config.upgradeQuality); // to its next class
    const auto add = [&](EquipAttribute which, int own, int begun, const std::vector<int>& steps, int& now,
                         int& max, int& next) {
        const int gained = std::max(0, std::clamp(own, 0, kMost) - begun);
        const bool isPromised = ball.curAttr == which && (rises || !info.maxLevel);
        const int promised = isPromised ? std::clamp(ball.curAttrValue, 0, kMost) : 0;
        now += gained + classes * ClassStep(steps);
        max += gained + promised;
        if (rises) next = ClassStep(steps);
        next += promised;
    };
    add(EquipAttribute::Weight, ball.weight, config.weightShow, config.lvlupWeight, info.weight,
        info.maxWeight, info.curWeightAdd);
    add(EquipAttribute::Speed, ball.speed, config.speedShow, config.lvlupSpeed, info.speed, info.maxSpeed,
        info.curSpeedAdd);
    add(EquipAttribute::Volume, ball.volume, config.sizeShow, config.lvlupSize, info.size, info.maxSize,
        info.curSizeAdd);
    add(EquipAttribute::Trail, ball.trail, config.trailShow, config.lvlupTrail, info.trail, info.maxTrail,
        info.curTrailAdd);
    return info;
}

std::optional<LevelStep> NextLevel(const EquipmentData& config, int level) {
    const auto step = std::size_t(level - config.baseLevel);
    if (level < config.baseLevel || level >= config.maxLevel || step >= config.lvlupNum.size() ||
        step >= config.lvlupCoin.size())
        return {};
    return LevelStep{config.lvlupNum[step], config.lvlupCoin[step]};
}

}
