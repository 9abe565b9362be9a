// What the windows of the single levels are opened with.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct ChooseLevelWindowData {
    int lastLevelId = 0; // has just been won: the window opens with the level after it
};

struct SingleLevelResultWindowData {
    int levelId = 0;
    int playerScore = 0;
    std::optional<RewardItem> rewardItem;
    bool HasReward() const { return rewardItem && rewardItem->num > 0; } // not if lost, or won before
};

}
