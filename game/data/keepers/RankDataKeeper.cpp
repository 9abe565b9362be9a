#include "game/data/keepers/RankDataKeeper.h"

#include "common/Find.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

void RankDataKeeper::UpdateRankData(const std::vector<RankData>& received) {
    rankings.clear();
    for (const RankData& ranking : received) {
        rankings[ranking.type] = {ranking, Countdown(double(ranking.timeRemain))};
        UserInfoKeeper& player = Player();
        if (ranking.type == ERankType::Ladder && player.IsInLeague() && ranking.selfData)
            player.SetEloScore(player.eloScore, ranking.selfData->level);
    }
}

const RankData* RankDataKeeper::GetRankData(ERankType type) const {
    const Ranking* ranking = FindIn(rankings, type);
    return ranking ? &ranking->data : nullptr;
}

double RankDataKeeper::GetRankRemainTime(ERankType type) const {
    const Ranking* ranking = FindIn(rankings, type);
    return ranking ? ranking->left.Left() : 0;
}

void RankDataKeeper::ResetClubRankData(int awardStatus) {
    if (Ranking* clubs = FindIn(rankings, ERankType::Club)) clubs->data.awardStatus = awardStatus;
}

}
