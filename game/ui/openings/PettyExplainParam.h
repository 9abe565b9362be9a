#pragma once
#include "common/records/PurchaseRecords.h"

namespace game {

struct PettyExplainParam {
    bool isBuy = false;
    ESubsriptionType type{}; // to buy
};

}
