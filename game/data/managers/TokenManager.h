// The season pass.
#pragma once
#include "common/records/SeasonPassRecords.h"
#include "game/core/util/Countdown.h"

namespace game {

class TokenManager : public engine::Entity {
public:
    bool IsFirstResponse = false;            // the server has told
    bool TokenBuy = false;                   // the player has bought it
    std::vector<TokenAwardData> TokenAwards; // taken
    TokenInfo Info;
    Countdown SeasonTime;

    void SetTokenInfo(const TokenInfo& info) {
        Info = info;
        SeasonTime = Countdown(info.tokenSeasonTime);
    }
    void RefreshData(const std::vector<TokenAwardData>& awards) {
        TokenAwards.insert(TokenAwards.end(), awards.begin(), awards.end());
    }
};

}
