// Requests about achievements, and their replies.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EAchievementStatus { Doing, Reward, Finish }; // Reward: reached, and the reward can be taken

struct AchievementItem {
    int id = 0;      // of its AchievementData
    int current = 0; // how far the player is; `goalNum` in that row is the goal
    EAchievementStatus status{};
    FIELDS(id, current, status)
};

struct AchievementInfoResponse {
    std::vector<AchievementItem> achievementList;
    bool doubleRewardToggle = false; // whether a video may double rewards
    FIELDS(achievementList, doubleRewardToggle)
};

struct GetAchievementRewardRequest {
    RequestPlayer requestPlayer;
    int achievementId = 0;
    bool watchAdGet = false; // a video was watched to double the reward
    FIELDS(requestPlayer, achievementId, watchAdGet)
};

struct GetAchievementRewardResponse {
    std::vector<RewardItem> rewardItems;
    FIELDS(rewardItems)
};

}
