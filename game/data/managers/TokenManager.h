// The season pass.
#pragma once
#include "common/records/SeasonPassRecords.h"
#include "game/core/util/Countdown.h"

namespace game {

enum class TokenAwardType { Free, Buy, Box }; // for everybody, for buyers, at the end of all levels

class TokenManager : public engine::Entity {
public:
    bool IsFirstResponse = false;            // the server has told
    bool TokenBuy = false;                   // the player has bought it
    std::vector<TokenAwardData> TokenAwards; // taken
    TokenInfo Info;
    Countdown SeasonTime;

    // ---- how far the player is, from level 1 on
    int GetCurrentLevel() const;         // the one being worked on, or the last
    int GetCurrentLevelVitality() const; // points within it
    int PointsOfCurrentLevel() const;    // that it takes
    bool IsMaxLevel() const { return GetCurrentLevelVitality() >= PointsOfCurrentLevel(); }
    bool IsCanAward(TokenAwardType type, int id) const; // of a finished level, and not yet taken
    bool IsCanAward() const;                            // any of them

    void SetTokenInfo(const TokenInfo& info) {
        Info = info;
        SeasonTime = Countdown(info.tokenSeasonTime);
    }
    void RefreshData(const std::vector<TokenAwardData>& awards) {
        TokenAwards.insert(TokenAwards.end(), awards.begin(), awards.end());
    }

private:
    struct Progress {
        int level = 0, points = 0, wanted = 0;
    };
    Progress GetProgress() const;
};

}
