// Players own what is in a chest before it has opened. Until they have seen it, no purse counts its money.
#pragma once
#include "common/records/Enums.h"

#include <cstdint>

namespace game {

class ClosedChest { // a window that opens one
public:
    virtual std::int64_t Holds(ERewardItemType money) const = 0;

protected:
    ~ClosedChest() = default;
};

std::int64_t SeenMoney(ERewardItemType money); // what purses show

}
