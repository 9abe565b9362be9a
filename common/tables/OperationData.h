// What a server decides for all players alike. Only servers read this table; games hear some of it when
// players sign in, in the same fields of LoginResponse.
#pragma once
#include "engine/base/Fields.h"

namespace game {

struct OperationData {
    int id = 0;
    int tag = 0;                       // an ETagType
    bool displayCompareToggle = false; // balls can be compared
    bool subscriptionSwitch = false;   // there are subscriptions
    bool antiAddictionSwitch = false;  // the playing time of minors is limited
    bool isAmerica = false;            // videos are also reported as watched there
    // ShopData ids of what is only on offer on the first days of each week, and how many days these are
    std::vector<int> weekOffers;
    int weekOfferDays = 0;

    FIELDS(id, tag, displayCompareToggle, subscriptionSwitch, antiAddictionSwitch, isAmerica, weekOffers,
           weekOfferDays)
};

}
