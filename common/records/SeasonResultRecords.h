// Asks what the end of a season has brought, for players who were signed in meanwhile. Others hear it when
// they sign in.
#pragma once
#include "common/records/AccountRecords.h"
#include "common/records/SeasonRecords.h"

namespace game {

struct SeasonResultRequest {
    RequestPlayer requestPlayer;
    int eloSeason = 0; // the season that the game takes for the present one
    FIELDS(requestPlayer, eloSeason)
};

struct SeasonResultResponse {
    int eloSeason = 0, userEloLevel = 0;
    std::vector<EloScene> eloSceneList;
    std::optional<SeasonRewardInfo> seasonRewardInfo;
    std::vector<FragmentSingleItem> fragmentList;
    SyncDataResponse belongings; // all that the player has now, with the reward
    FIELDS(eloSeason, userEloLevel, eloSceneList, seasonRewardInfo, fragmentList, belongings)
};

}
