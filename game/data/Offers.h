// What can be had here. Real money needs a store: where there is none, nothing that costs it is shown, counts
// as news or locks anything.
#pragma once
#include "common/records/Enums.h"

namespace game {

struct ShopPackage;

bool CanBeHad(CostType price);
bool CanBeHad(const ShopPackage& package);

}
