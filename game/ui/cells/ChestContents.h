#pragma once
#include "common/tables/ShopTables.h"

namespace game {

// What of this class a chest can hold: "Balls, pins and shards". Empty: nothing.
std::string ContentsOf(const BoxData& chest, std::size_t quality);

}
