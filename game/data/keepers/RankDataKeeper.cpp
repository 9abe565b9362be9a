#include "game/data/keepers/RankDataKeeper.h"

#include "common/Find.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

void RankDataKeeper::UpdateRankData(const std::vector<RankData>& received) {
    rankings.clear();
    for (const RankData& ranking : received) {
        rankings[ranking.type] = ranking;
        times[ranking.type] = Countdown(double(ranking.timeRemain));
        UserInfoKeeper& player = Player();
        if (ranking.type == ERankType::Ladder && player.IsInLeague() && ranking.selfData)
            player.userEloLevel = ranking.selfData->level;
    }
}

const RankData* RankDataKeeper::GetRankData(ERankType type) const { return FindIn(rankings, type); }

double RankDataKeeper::GetRankRemainTime(ERankType type) const {
    const Countdown* time = FindIn(times, type);
    return time ? time->Left() : 0;
}

void RankDataKeeper::ResetClubRankData(int awardStatus) {
    if (RankData* clubs = FindIn(rankings, ERankType::Club)) clubs->awardStatus = awardStatus;
}

}
