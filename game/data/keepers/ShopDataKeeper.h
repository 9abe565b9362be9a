// What the shop offers this player.
#pragma once
#include "common/records/ShopRecords.h"
#include "engine/base/Entity.h"

#include <set>

namespace game {

class ShopDataKeeper : public engine::Entity {
public:
    std::vector<ShopPackage> shopPackageList;
    std::set<std::string> checkedPackages; // by uuid: the player has seen them
    bool IsPackageChecked(const std::string& uuid) const { return checkedPackages.contains(uuid); }
};

}
