// The shop: chests, coins, and the packages among them.
#pragma once
#include "common/records/ShopRecords.h"
#include "server/store/Visit.h"

namespace game::server {

ShopInfoResponse ShopOf(Visit& visit); // what it offers to the caller now

}
