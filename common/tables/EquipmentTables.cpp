#include "common/tables/EquipmentTables.h"

#include "common/tables/DefineTable.h"
#include "common/tables/GlobalConfigData.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

DEFINE_TABLE(EquipmentData)
DEFINE_TABLE(UpgradeMaterialData)
DEFINE_TABLE(QualityData)
DEFINE_TABLE(EquipmentUpgradeData)
DEFINE_TABLE(FragmentData)
DEFINE_TABLE(GlobalConfigData)

namespace game {

namespace {

bool HasLevel(const std::vector<int>& levels, int level) { return level >= 1 && level <= int(levels.size()); }

int AtLevel(const EquipmentUpgradeData& row, const std::vector<int>& levels, int level, const char* what) {
    if (HasLevel(levels, level)) return levels[level - 1];
    engine::LogError(engine::Format("{0} 升级数据配置有误 {1} 等级 {2}", row.id, what, level));
    return 0;
}

}

int EquipmentUpgradeData::GetXpOffer(int level) const {
    return HasLevel(xpOffer, level) ? xpOffer[level - 1] : 0;
}
int EquipmentUpgradeData::GetXpRequire(int level) const {
    return AtLevel(*this, xpRequire, level, "升级需要经验");
}
int EquipmentUpgradeData::GetLevelUpCost(int level) const {
    return AtLevel(*this, levelUpCoin, level, "升级需要金币");
}

}
