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
    // None, or one whose `num` is 0, if the level was lost or had been won before.
    std::optional<RewardItem> rewardItem;
};

}
