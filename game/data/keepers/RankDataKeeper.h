// Rankings, as last received.
#pragma once
#include "common/records/RankRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

class RankDataKeeper : public engine::Entity {
public:
    void UpdateRankData(const std::vector<RankData>& rankings);
    const RankData* GetRankData(ERankType type) const; // null when there is none
    double GetRankRemainTime(ERankType type) const;    // seconds until it closes
    void ResetClubRankData(int awardStatus);

private:
    std::map<ERankType, RankData> rankings;
    std::map<ERankType, Countdown> times;
};

inline RankDataKeeper& Ranks() { return *Module<RankDataKeeper>::Instance(); }

}
