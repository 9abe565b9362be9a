// Whether something can be had on this device. What costs real money needs a store. Where there is none,
// such things aren't shown, count in no red dot, and lock nothing: lists, icons and locks all ask here.
#pragma once
#include "common/records/Enums.h"

namespace game {

struct ShopPackage;

bool CanBeHad(CostType price);
bool CanBeHad(const ShopPackage& package);
bool CanBePaid(const ShopPackage& package); // it can be had, and the player has the coins or cash now

}
