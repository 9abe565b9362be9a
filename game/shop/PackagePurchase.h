// What a click on the price of a package or gift bag does: it pays, and shows what was inside.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"

namespace game {

int ChestIn(int packageId); // a row of BoxData; 0: there is none
Cost CostOf(const GiftData& row);
// `paid` is called once the package is the player's, before the goods are shown. The window that sells it may
// have closed by then.
void BuyPackage(const ShopPackage& package, const GiftData& row, const std::function<void()>& paid = {});

}
