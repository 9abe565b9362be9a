// What the popup that offers to open a reward card is opened with.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"

#include <functional>

namespace game {

struct OpenCardPopupWindowData {
    MatchRewardCostData openCost; // what opens this card
    int cardIndex = 0;
    std::function<void(const RewardItem&)> onOpen; // called once the card is open
};

}
