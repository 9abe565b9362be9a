// Requests about the season pass (here "token"), and the replies. Players collect points on it during a
// season. Each level of it brings everybody a reward, and another one those who have bought the pass.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Names one reward of the pass.
struct TokenAwardData {
    int awardType = 0; // a TokenAwardType
    int id = 0;        // the level; for the chest after the last one its BoxData
    FIELDS(awardType, id)
};

struct TokenSingleData {
    std::optional<TokenAwardData> data;
    std::vector<RewardItem> awards; // what it has brought
    FIELDS(data, awards)
};

struct TokenInfo {
    int tokenVitality = 0;     // points
    float tokenSeasonTime = 0; // seconds until the season ends
    int tokenSeasonId = 0;
    FIELDS(tokenVitality, tokenSeasonTime, tokenSeasonId)
};

struct TokenAwardRquest {
    RequestPlayer requestPlayer;
    std::vector<TokenAwardData> awardIds; // to be taken
    FIELDS(requestPlayer, awardIds)
};

struct TokenAwardResponse {
    std::vector<TokenSingleData> tokenAwards;
    FIELDS(tokenAwards)
};

using TokenBuyRquest = PlayerRequest;
struct TokenBuyResponse {
    int seasonId = 0;
    FIELDS(seasonId)
};

using TokenRefreshRquest = PlayerRequest;
struct TokenRefreshResponse {
    std::vector<TokenAwardData> tokenAwards; // that were taken
    std::optional<TokenInfo> tokenInfo;
    bool tokenBuy = false; // the player has bought the pass
    FIELDS(tokenAwards, tokenInfo, tokenBuy)
};

}
