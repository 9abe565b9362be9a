// Achievements.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

enum class EAchievementStatus { Doing, Reward, Finish }; // Reward: it can be taken

struct AchievementItem {
    int id = 0; // of its AchievementData
    int current = 0;
    EAchievementStatus status{};
    FIELDS(id, current, status)
};

struct AchievementInfoResponse {
    std::vector<AchievementItem> achievementList;
    bool doubleRewardToggle = false;
    FIELDS(achievementList, doubleRewardToggle)
};

struct GetAchievementRewardRequest {
    RequestPlayer requestPlayer;
    int achievementId = 0;
    bool watchAdGet = false;
    FIELDS(requestPlayer, achievementId, watchAdGet)
};

struct GetAchievementRewardResponse {
    std::vector<RewardItem> rewardItems;
    FIELDS(rewardItems)
};

}
