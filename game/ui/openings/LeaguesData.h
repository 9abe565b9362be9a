// What the leagues side by side are opened with: the player's place among them and, if it has changed, the
// one before.
#pragma once
#include "common/records/SeasonRecords.h"

namespace game {

inline std::vector<int> LeaguesAfter(const SeasonRewardInfo& season) {
    std::vector<int> places{season.level - 1};
    if (season.lastLevel != season.level) places.push_back(season.lastLevel - 1);
    return places;
}

}
