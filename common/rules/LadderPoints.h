// What a match of the ladder brings: points of the rating, and coins.
#pragma once
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

struct LadderPoints {
    int win = 0, lose = 0;
};

// Early halls forgive. Whoever has come further gets no easier points there than in the best hall of their
// rating. Nobody loses points that they don't have.
inline LadderPoints PointsOf(const SceneConfigData& hall, int rating,
                             const std::vector<SceneConfigData>& halls) {
    LadderPoints points{hall.winAdd, hall.loseCut};
    for (const SceneConfigData& other : halls) {
        if (other.sceneType != 0 || other.unlock <= hall.unlock || other.unlock > rating) continue;
        points = {std::min(points.win, other.winAdd), std::max(points.lose, other.loseCut)};
    }
    points.lose = std::min(points.lose, rating);
    return points;
}

// Both fees, and what the house adds.
inline std::int64_t PotOf(const SceneConfigData& hall) {
    return 2 * std::int64_t(hall.enterFee) + hall.housePrize;
}

}
