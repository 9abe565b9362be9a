// The season pass.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct TokenAwardData {
    int awardType = 0, id = 0;
    FIELDS(awardType, id)
};

struct TokenSingleData {
    std::optional<TokenAwardData> data;
    std::vector<RewardItem> awards;
    FIELDS(data, awards)
};

struct TokenInfo {
    int tokenVitality = 0;
    float tokenSeasonTime = 0; // seconds until the season ends
    int tokenSeasonId = 0;
    FIELDS(tokenVitality, tokenSeasonTime, tokenSeasonId)
};

struct TokenAwardRquest {
    RequestPlayer requestPlayer;
    std::vector<TokenAwardData> awardIds;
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
    std::vector<TokenAwardData> tokenAwards;
    std::optional<TokenInfo> tokenInfo;
    bool tokenBuy = false;
    FIELDS(tokenAwards, tokenInfo, tokenBuy)
};

}
