#pragma once
#include "game/net/records/CommonRecords.h"

namespace game {

struct RewardWindowData {
    std::vector<RewardItem> rewardList;
};

}
