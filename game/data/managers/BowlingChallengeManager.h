// The daily challenge: what the server has told of it, and the way in.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "common/tables/PinSolution.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

class BowlingChallengeManager : public engine::Entity {
public:
    void StoreInfo(const ChallengeInfo& told);
    void StoreStart(const StartChallengeRsp& told, bool free);

    // ---- today's
    bool Opended() const { return info.isOpen && info.cfgInfo; }
    const DailyChallengeCfg& CurrentUseConfig() const { return info.cfgInfo.value(); }
    Countdown nextChallenge;

    // ---- tries
    bool CanFreePlay() const { return info.freeCount > 0; }
    bool AlreadyPaid() const { return !CanFreePlay() && info.buyCount > 0; }
    int GetRemainFreeCount() const { return info.freeCount; }
    int GetRemainPaidCount() const { return info.buyCount; }
    int GetRemainNeedPayCount() const { return info.payTimesMax - info.payTimes; } // sets of tries for sale
    bool CanBuy() const { return GetRemainNeedPayCount() > 0; }
    Cost GetCost() const { return {.type = CostType::CP, .num = 1, .id = CurrentUseConfig().identifierId}; }
    bool IsSold() const; // the next one, on this device; then there may still be none left to buy
    bool IsForFee() const { return AlreadyPaid() || IsSold(); } // with rewards of its own
    std::vector<ScoreReward> GetCurrentScoreRewards() const;    // highest first
    int lastScore = -1;                                         // none yet

    // ---- the one that was begun last
    int currentMatchId = -1;
    bool isFree = false;

    // Into the play, or false. With `checkFreeOnly` the game leads there by itself: once a day, from the
    // second day on, to players with a free try.
    bool TryPlayChallenge(bool checkFreeOnly);
    bool NeedShowEnter() { return std::exchange(needShowEnter, false); } // it has done so

    // ---- where the pins stand: drawn anew for each play
    const PinSolution& GetNewShape();
    const PinSolution& GetCurrentShape() const { return currentShape; }
    // The same as long as the day lasts, or one that may be drawn; null without a challenge.
    const PinSolution* TodaysShape() const;

private:
    bool Enter();

    ChallengeInfo info;
    PinSolution currentShape;
    bool needShowEnter = false;
};

inline BowlingChallengeManager& Challenge() { return *Module<BowlingChallengeManager>::Instance(); }

}
