// Which level of the season pass a player's points lead to.
#pragma once
#include "common/tables/RewardTables.h"

#include <algorithm>
#include <vector>

namespace game {

struct PassProgress {
    int level = 0;  // the first that isn't full yet, or else the last; 0 without any levels
    int points = 0; // that the player has collected for this level
    int wanted = 0; // that it takes

    bool IsFull() const { return points >= wanted; }
    int Finished() const { return IsFull() ? level : level - 1; } // how many levels are full
};

inline PassProgress PassProgressOf(const std::vector<PlacardData>& levels, int points) {
    PassProgress progress{.points = points};
    for (const PlacardData& row : levels) {
        const bool isFirst = progress.level == 0;
        if (!isFirst && !progress.IsFull()) break;
        progress.points -= progress.wanted;
        progress.level++;
        progress.wanted = row.pointPerLevel;
    }
    progress.points = std::min(progress.points, progress.wanted); // there may be more after the last level
    return progress;
}

}
