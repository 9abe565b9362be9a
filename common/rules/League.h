// In which league of the ladder a player is, by the rating. Leagues count from 1, which is the lowest.
#pragma once
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

inline int LeagueOf(const std::vector<EloData>& leagues, int rating) {
    const auto reached =
        std::ranges::count_if(leagues, [&](const EloData& league) { return league.scoreMin <= rating; });
    return std::max(1, int(reached));
}

// A player keeps a league until the rating is so many points below it: that takes more than a few defeats.
constexpr int kFirmRating = 120;

// The league of a player who was in `league` before. A higher one opens at once, and is only lost well below
// it. Else players would often lose a league that they have just reached, since ratings go up and down.
inline int LeagueAfter(const std::vector<EloData>& leagues, int league, int rating) {
    const int reached = LeagueOf(leagues, rating);
    const int former = std::max(league, 1);
    if (former > int(leagues.size())) return reached; // of tables that had more
    const bool isKept = rating >= leagues[former - 1].scoreMin - kFirmRating;
    return isKept ? std::max(league, reached) : reached;
}

}
