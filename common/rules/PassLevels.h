// How far its points lead on the season pass.
#pragma once
#include "common/tables/RewardTables.h"

#include <algorithm>
#include <vector>

namespace game {

struct PassProgress {
    int level = 0;              // the one being worked on, or the last
    int points = 0, wanted = 0; // within it
    bool IsFull() const { return points >= wanted; }
    int Finished() const { return IsFull() ? level : level - 1; }
};

inline PassProgress PassProgressOf(const std::vector<PlacardData>& levels, int points) {
    PassProgress progress{.points = points};
    for (const PlacardData& row : levels) {
        if (progress.level > 0) {
            if (!progress.IsFull()) break;
            progress.points -= progress.wanted;
        }
        progress.level++;
        progress.wanted = row.pointPerLevel;
    }
    progress.points = std::min(progress.points, progress.wanted); // beyond the last level
    return progress;
}

}
