// What the end of a season has brought to a player who stayed signed in.
#pragma once
#include "common/records/AccountRecords.h"
#include "common/records/SeasonRecords.h"

namespace game {

struct SeasonResultRequest {
    RequestPlayer requestPlayer;
    int eloSeason = 0; // that the game knows of
    FIELDS(requestPlayer, eloSeason)
};

struct SeasonResultResponse {
    int eloSeason = 0, userEloLevel = 0;
    std::vector<EloScene> eloSceneList;
    std::optional<SeasonRewardInfo> seasonRewardInfo;
    std::vector<FragmentSingleItem> fragmentList;
    SyncDataResponse belongings; // with the reward
    FIELDS(eloSeason, userEloLevel, eloSceneList, seasonRewardInfo, fragmentList, belongings)
};

}
