// What the window that tells the result of a daily challenge is opened with.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct BowlingChallengeResultData {
    int score = 0; // how many pins fell
    std::vector<RewardItem> rewardItem;
};

}
