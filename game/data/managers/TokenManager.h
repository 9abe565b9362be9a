// The player's season pass, as the server last told it, and which of its rewards can be taken now.
//
// A season's pass has levels. Points that the player wins finish one after another, and each finished level
// gives a reward to everybody, and a second one to who has bought the pass. After the last level waits a
// chest. Where no store sells the pass, it has no second rewards, and the chest is for everybody.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/TokenAward.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

struct PassProgress;

class TokenManager : public engine::Entity {
public:
    // ---- what the server has told
    bool IsFirstResponse = false;            // true once it has told which rewards were taken
    bool TokenBuy = false;                   // the player has bought the pass
    std::vector<TokenAwardData> TokenAwards; // the rewards that were taken
    TokenInfo Info;                          // the season and the player's points
    Countdown SeasonTime;                    // until the season ends

    void SetTokenInfo(const TokenInfo& info); // first: another season forgets what was bought and taken
    // Adds rewards that were taken just now.
    void RefreshData(const std::vector<TokenAwardData>& awards) {
        TokenAwards.insert(TokenAwards.end(), awards.begin(), awards.end());
    }
    // Called in each frame by the window that shows the pass. Once the season is over, it asks the server for
    // the next one, and raises TokenRefresh when that has come.
    void Update();

    // ---- how far the player is; the first level is 1
    int GetCurrentLevel() const;         // the first unfinished one, or the last when all are finished
    int GetCurrentLevelVitality() const; // the points that the player has within this level
    int PointsOfCurrentLevel() const;    // the points that finish it
    // Whether all levels are finished, and whether this one is.
    bool IsMaxLevel() const { return GetCurrentLevelVitality() >= PointsOfCurrentLevel(); }
    bool IsReached(int level) const { return level < GetCurrentLevel() || IsMaxLevel(); }

    // ---- rewards. `id` is the level or, for the chest at the end, BoxId().
    static int BoxId();
    bool HasPaidHalf() const;                           // whether some rewards are only for buyers
    bool IsGetAward(TokenAwardType type, int id) const; // whether it was taken
    bool IsCanAward(TokenAwardType type, int id) const; // whether it can be taken now
    bool IsCanAward() const;                            // whether any can be taken now
    std::vector<TokenAwardData> GetTokenData() const;   // all that can be taken now, but for the chest

private:
    PassProgress GetProgress() const;
    void OnRefreshed(EErrorCode code, const std::string& info);

    bool isAsking = false;  // for the next season
    double asksAgainAt = 0; // in seconds, on the real-time clock
};

inline TokenManager& Pass() { return *Module<TokenManager>::Instance(); }

}
