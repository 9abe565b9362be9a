// What the window that explains subscriptions is opened with.
#pragma once
#include "common/records/PurchaseRecords.h"

namespace game {

struct PettyExplainParam {
    bool isBuy = false;      // whether it also sells one
    ESubsriptionType type{}; // which one; else None
};

}
