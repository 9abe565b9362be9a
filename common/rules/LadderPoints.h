// What is won and lost in a match on the ladder: points of the rating, and coins. The ladder has halls, which
// open one after the other as a player's rating rises; players may go on playing in earlier ones.
#pragma once
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

struct LadderPoints {
    int win = 0, lose = 0; // both from 0 up
};

// Defeats cost less in early halls. So that nobody goes back there for that, players who have opened further
// ones never win more in a hall, nor lose less, than in any of those.
inline LadderPoints PointsOf(const SceneConfigData& hall, int rating,
                             const std::vector<SceneConfigData>& halls) {
    LadderPoints points{.win = hall.winAdd, .lose = hall.loseCut};
    for (const SceneConfigData& other : halls) {
        const bool isOpen = other.unlock <= rating;
        if (!other.IsOfLadder() || !isOpen || other.unlock <= hall.unlock) continue;
        points.win = std::min(points.win, other.winAdd);
        points.lose = std::max(points.lose, other.loseCut);
    }
    points.lose = std::min(points.lose, rating); // no rating falls below 0
    return points;
}

// The coins that the winner gets: the fees of both players, and what the hall adds.
inline std::int64_t PotOf(const SceneConfigData& hall) {
    return 2 * std::int64_t(hall.enterFee) + hall.housePrize;
}

}
