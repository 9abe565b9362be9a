// What players are told about the ladder: its halls, which open one after the other as their rating rises,
// and its seasons.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// A hall of the ladder.
struct EloScene {
    int id = 0;            // of its SceneConfigData
    int score = 0;         // the rating that opens it
    bool isUnlock = false; // it is open to the player
    FIELDS(id, score, isUnlock)
};

struct SeasonInfoResponse {
    std::int64_t remainTime = 0;  // seconds until the season ends
    std::optional<int> eloSeason; // its number
    FIELDS(remainTime, eloSeason)
};

// How a season has ended for a player, and what it has brought.
struct SeasonRewardInfo {
    int seasonEloScore = 0; // the rating at its end
    int rewardCoin = 0;     // the coins in `rewardList`
    int lastLevel = 0;      // the league in that season
    int rankPos = 0;        // the place in that league
    int level = 0;          // the league from now on
    std::vector<RewardItem> rewardList;
    std::optional<int> season; // its number
    FIELDS(seasonEloScore, rewardCoin, lastLevel, rankPos, level, rewardList, season)
};

}
