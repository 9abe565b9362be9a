// What the windows of the single levels are opened with.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct ChooseLevelWindowData {
    int lastLevelId = 0; // just won: the next one is offered
};

struct SingleLevelResultWindowData {
    int levelId = 0;
    int playerScore = 0;
    std::optional<RewardItem> rewardItem; // none, or none of it: it had been won before
};

}
