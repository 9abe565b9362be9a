// Requests about the levels that a player goes through alone, and their replies. Levels count from 0.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct StartLevelRequest {
    RequestPlayer requestPlayer;
    int levelId = 0;
    FIELDS(requestPlayer, levelId)
};

struct PassLevelRequest {
    RequestPlayer requestPlayer;
    int levelId = 0;
    bool passResult = false; // whether the player has passed it
    int score = 0;
    FIELDS(requestPlayer, levelId, passResult, score)
};

struct PassLevelResponse {
    std::optional<RewardItem> rewardItem;
    std::int64_t coin = 0, cash = 0; // that the player has now
    FIELDS(rewardItem, coin, cash)
};

// The player has watched a video to get the level's reward once more. The reply is a PassLevelResponse.
using DoubleGetLevelRewardRequest = StartLevelRequest;

// After a lost level, the player has watched a video to throw its last round again. The reply is empty.
using SingleWatchAdRequest = PlayerRequest;

}
