// What the window that lists rewards is opened with.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct RewardWindowData {
    std::vector<RewardItem> rewardList;
};

}
