// Buys an offer as it was when its button was pressed: its card may show another one by the time of the
// reply.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"

namespace game {

Cost CostOf(const GiftData& row);
// `paid` comes before the goods are shown.
void BuyPackage(const ShopPackage& package, const GiftData& row, const std::function<void()>& paid = {});

}
