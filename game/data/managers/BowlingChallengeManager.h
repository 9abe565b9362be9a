// The daily challenge, a short play with given balls and pins: what the server has told of it, and the way
// into it. The first tries are free; more are sold in sets, for real money.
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

    // ---- today's challenge
    bool Opended() const { return info.isOpen && info.cfgInfo; } // whether there is one
    // Throws without one, as do the cost, the rewards and GetNewShape.
    const DailyChallengeCfg& CurrentUseConfig() const { return info.cfgInfo.value(); }
    Countdown nextChallenge; // until the next one

    // ---- tries that the player has left
    bool CanFreePlay() const { return info.freeCount > 0; }
    bool AlreadyPaid() const { return !CanFreePlay() && info.buyCount > 0; } // the next one was paid
    int GetRemainFreeCount() const { return info.freeCount; }
    int GetRemainPaidCount() const { return info.buyCount; }
    int GetRemainNeedPayCount() const { return info.payTimesMax - info.payTimes; } // sets left to buy
    bool CanBuy() const { return GetRemainNeedPayCount() > 0; }
    Cost GetCost() const { return {.type = CostType::CP, .num = 1, .id = CurrentUseConfig().identifierId}; }
    // Whether the next try has to be bought, and there is a store. All sets may still be used up.
    bool IsSold() const;
    bool IsForFee() const { return AlreadyPaid() || IsSold(); } // paid tries have rewards of their own
    std::vector<ScoreReward> GetCurrentScoreRewards() const;    // for the next try, the highest first
    int lastScore = -1;                                         // of the last try; -1 before the first

    // ---- the try that was begun last
    int currentMatchId = -1;
    bool isFree = false;

    // Starts the play; false if that fails. With `checkFreeOnly`, the game leads there by itself: once a
    // day, from the player's second day on, and only if they have a free try.
    bool TryPlayChallenge(bool checkFreeOnly);
    // Whether the game has led there by itself. Asking forgets it, since the player is told only once.
    bool NeedShowEnter() { return std::exchange(needShowEnter, false); }

    // ---- how the pins stand
    const PinSolution& GetNewShape(); // draws it for the next play
    const PinSolution& GetCurrentShape() const { return currentShape; }
    // To be shown before the play: how they stood in today's last try, or how they may stand; null without
    // a challenge.
    const PinSolution* TodaysShape() const;

private:
    bool Enter();
    bool LeadThere();

    ChallengeInfo info;
    PinSolution currentShape;
    bool needShowEnter = false;
};

inline BowlingChallengeManager& Challenge() { return *Module<BowlingChallengeManager>::Instance(); }

}
