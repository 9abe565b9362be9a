/*
 * Makes the tables about balls and pins loadable, along with the global numbers, and looks up what
 * an upgrade row holds for a level.
 */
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

// Level 1 is the first entry: with 3 entries, levels 1 to 3 pass, while 0 and 4 don't.
bool HasLevel(const std::vector<int>& levels, int level) { return level >= 1 && level <= int(levels.size()); }

int AtLevel(const EquipmentUpgradeData& row, const std::vector<int>& levels, int level, const char* what) {
    if (HasLevel(levels, level)) return levels[level - 1];
    engine::LogError(engine::Format("{0}: {1} is missing for level {2}", row.id, what, level));
    return 0;
}

}

int EquipmentUpgradeData::GetXpOffer(int level) const {
    // Doesn't go through AtLevel, which would log a missing level.
    return HasLevel(xpOffer, level) ? xpOffer[level - 1] : 0;
}
int EquipmentUpgradeData::GetXpRequire(int level) const {
    return AtLevel(*this, xpRequire, level, "the experience");
}
int EquipmentUpgradeData::GetLevelUpCost(int level) const {
    return AtLevel(*this, levelUpCoin, level, "the price");
}

}
