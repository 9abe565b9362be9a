// The rankings of players and clubs, as the server last told them.
#pragma once
#include "common/records/RankRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

class RankDataKeeper : public engine::Entity {
public:
    void UpdateRankData(const std::vector<RankData>& rankings);
    const RankData* GetRankData(ERankType type) const; // null when there is none
    double GetRankRemainTime(ERankType type) const;    // seconds until it ends and the best are rewarded
    void ResetClubRankData(int awardStatus);           // whether the club's reward can be taken has changed

private:
    std::map<ERankType, RankData> rankings;
    std::map<ERankType, Countdown> times;
};

inline RankDataKeeper& Ranks() { return *Module<RankDataKeeper>::Instance(); }

}
