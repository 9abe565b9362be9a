// Which chest on offer brings balls of a class soonest, or their shards.
#pragma once
#include "common/tables/ShopTables.h"

namespace game {

constexpr int kEquipmentChest = 14; // in Shop, though it has no place on its shelves

enum class ESought { Balls, Shards };

const ShopData* BestChestFor(EquipQuality quality, ESought sought = ESought::Balls);

}
