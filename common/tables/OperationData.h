// What a server decides for all players alike. Only servers read this table; games hear some of it when
// players sign in.
#pragma once
#include "engine/base/Fields.h"

namespace game {

struct OperationData {
    int id = 0;
    // As in LoginResponse
    int tag = 0;
    bool displayCompareToggle = false, subscriptionSwitch = false, antiAddictionSwitch = false,
         isAmerica = false;
    // ShopData ids of what is only on offer on the first days of each week, and how many days these are
    std::vector<int> weekOffers;
    int weekOfferDays = 0;

    FIELDS(id, tag, displayCompareToggle, subscriptionSwitch, antiAddictionSwitch, isAmerica, weekOffers,
           weekOfferDays)
};

}
