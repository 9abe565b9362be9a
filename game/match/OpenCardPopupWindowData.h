#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"

#include <functional>

namespace game {

struct OpenCardPopupWindowData {
    MatchRewardCostData openCost; // of this card
    int cardIndex = 0;
    std::function<void(const RewardItem&)> onOpen;
};

}
