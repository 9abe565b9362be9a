// A chest that isn't on offer in the shop's window. Another window sells it to players who look for a ball.
#pragma once

namespace game {

constexpr int kEquipmentChest = 14; // a ShopData id

}
