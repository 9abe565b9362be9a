#include "game/simulation/BallAttributes.h"

#include "game/core/boot/GameConstDefine.h"
#include "game/data/tables/GameDataHub.h"

namespace game {

EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config, int level, int clubBonus) {
    EquipAttributeInfo info;
    const int levels = config.maxLevel - config.baseLevel, done = std::min(level - config.baseLevel, levels);
    const auto compute = [&](int show, const std::vector<int>& steps, int& base, int& now, int& max,
                             int& next) {
        base = show;
        now = show + clubBonus;
        max = show;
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

EquipAttributeInfo GetEquipAttributeInfo(const EquipmentData& config) {
    EquipAttributeInfo info = GetEquipAttributeInfo(config, config.baseLevel, 0);
    info.maxLevel = false;
    return info;
}

EquipAttributeInfo GetEquipAttributeInfo(const EquipItem& item) {
    const EquipmentData* config = FindRow<EquipmentData>(item.id);
    return config ? GetEquipAttributeInfo(*config, item.level, clubAttributeBonus) : EquipAttributeInfo{};
}

engine::Color GameUtil::GetBallTrailColor(EBallType type) {
    using namespace GameConstDefine;
    switch (type) {
    case EBallType::Speed:
        return speedTrailColor;
    case EBallType::Size:
        return sizeTrailColor;
    case EBallType::Trail:
        return trailTrailColor;
    default:
        return weightTrailColor;
    }
}

}
