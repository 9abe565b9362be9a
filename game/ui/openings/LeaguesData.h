// What the window with the leagues side by side is opened with after a season: the index of the player's
// league and, if the season has changed it, that of the former one. The window then leads from there to the
// new one.
#pragma once
#include "common/records/SeasonRecords.h"

namespace game {

inline std::vector<int> LeaguesAfter(const SeasonRewardInfo& season) {
    std::vector<int> leagues{season.level - 1}; // levels count from 1
    if (season.lastLevel != season.level) leagues.push_back(season.lastLevel - 1);
    return leagues;
}

}
