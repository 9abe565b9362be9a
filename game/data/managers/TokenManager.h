// The season pass.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/TokenAward.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

class TokenManager : public engine::Entity {
public:
    bool IsFirstResponse = false;            // the server has told
    bool TokenBuy = false;                   // the player has bought it
    bool HasPaidHalf() const;                // else all of its rewards are for everybody
    std::vector<TokenAwardData> TokenAwards; // taken
    TokenInfo Info;
    Countdown SeasonTime;

    // ---- how far the player is, from level 1 on
    int GetCurrentLevel() const;         // the one being worked on, or the last
    int GetCurrentLevelVitality() const; // points within it
    int PointsOfCurrentLevel() const;    // that it takes
    bool IsMaxLevel() const { return GetCurrentLevelVitality() >= PointsOfCurrentLevel(); }
    bool IsReached(int level) const { return level < GetCurrentLevel() || IsMaxLevel(); }

    // ---- rewards: a level's has its id, the chest at the end its own
    static int BoxId();
    bool IsGetAward(TokenAwardType type, int id) const; // it was taken
    bool IsCanAward(TokenAwardType type, int id) const; // it can be
    bool IsCanAward() const;                            // any of them
    std::vector<TokenAwardData> GetTokenData() const;   // those of levels that can be taken

    void Update(); // while its season is shown: asks the server for the next one when it is over

    void SetTokenInfo(const TokenInfo& info);
    void RefreshData(const std::vector<TokenAwardData>& awards) {
        TokenAwards.insert(TokenAwards.end(), awards.begin(), awards.end());
    }

private:
    void OnRefreshed(EErrorCode code, const std::string& info);

    bool isAsking = false;
    double asksAgainAt = 0; // on the real-time clock
    struct Progress {
        int level = 0, points = 0, wanted = 0;
    };
    Progress GetProgress() const;
};

inline TokenManager& Pass() { return *Module<TokenManager>::Instance(); }

}
