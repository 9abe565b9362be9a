// What the server decides for all players alike. Games never see this table.
#pragma once
#include "engine/base/Fields.h"

namespace game {

struct OperationData {
    int id = 0;
    // Told when players sign in
    int tag = 0; // an ETagType
    bool displayCompareToggle = false, subscriptionSwitch = false, antiAddictionSwitch = false,
         isAmerica = false;
    // Offers of the shop that are there only on the first days of each week
    std::vector<int> weekOffers;
    int weekOfferDays = 0;

    FIELDS(id, tag, displayCompareToggle, subscriptionSwitch, antiAddictionSwitch, isAmerica, weekOffers,
           weekOfferDays)
};

}
