// What the window with the leagues side by side is opened with.
#pragma once
#include "common/records/SeasonRecords.h"

namespace game {

struct LeaguesData {
    int league = 0;            // the player's; 0 is the lowest
    std::optional<int> former; // if the last season has changed it: the window leads on from there
};

inline LeaguesData LeaguesAfter(const SeasonRewardInfo& season) {
    LeaguesData leagues{season.level - 1}; // levels count from 1
    if (season.lastLevel != season.level) leagues.former = season.lastLevel - 1;
    return leagues;
}

}
