#pragma once

namespace game {

// The ShopData of a chest without a place on the shelves: a window of its own sells it to whoever looks for a
// ball.
constexpr int kEquipmentChest = 14;

}
