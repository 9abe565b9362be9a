// A player's way up the ladder, and its season.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct EloScene {
    int id = 0, score = 0;
    bool isUnlock = false;
    FIELDS(id, score, isUnlock)
};

struct SeasonInfoResponse {
    std::int64_t remainTime = 0; // seconds until the season ends
    std::optional<int> eloSeason;
    FIELDS(remainTime, eloSeason)
};

struct SeasonRewardInfo {
    int seasonEloScore = 0, rewardCoin = 0, lastLevel = 0, rankPos = 0, level = 0;
    std::vector<RewardItem> rewardList;
    std::optional<int> season; // the one that was played
    FIELDS(seasonEloScore, rewardCoin, lastLevel, rankPos, level, rewardList, season)
};

}
