// Players own what is in a chest before they open it. Until then, purses leave its money out.
#pragma once
#include "common/records/Enums.h"

#include <cstdint>

namespace game {

// The window in which a chest is opened.
class ClosedChest {
public:
    virtual std::int64_t Holds(ERewardItemType money) const = 0; // how much the player hasn't seen yet

protected:
    ~ClosedChest() = default;
};

// What purses show: the player's coins or cash without what is still in chests.
std::int64_t SeenMoney(ERewardItemType money);

}
