// The rankings of players and clubs, as the server last told them.
#pragma once
#include "common/records/RankRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

class RankDataKeeper : public engine::Entity {
public:
    // The ladder's also tells the player's own league, as it is now.
    void UpdateRankData(const std::vector<RankData>& received);
    const RankData* GetRankData(ERankType type) const; // null when there is none
    double GetRankRemainTime(ERankType type) const;    // seconds until it ends and the best are rewarded
    void ResetClubRankData(int awardStatus);           // whether the club's reward can be taken has changed

private:
    struct Ranking {
        RankData data;
        Countdown left;
    };
    std::map<ERankType, Ranking> rankings;
};

inline RankDataKeeper& Ranks() { return *Module<RankDataKeeper>::Instance(); }

}
