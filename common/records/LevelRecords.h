// Single levels.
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
    bool passResult = false;
    int score = 0;
    FIELDS(requestPlayer, levelId, passResult, score)
};

struct PassLevelResponse {
    std::optional<RewardItem> rewardItem;
    std::int64_t coin = 0, cash = 0;
    FIELDS(rewardItem, coin, cash)
};

struct DoubleGetLevelRewardRequest {
    RequestPlayer requestPlayer;
    int levelId = 0;
    FIELDS(requestPlayer, levelId)
};

using SingleWatchAdRequest = PlayerRequest;

}
