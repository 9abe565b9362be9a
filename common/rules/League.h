#pragma once
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

// So far inside a league, a few results don't lead out of it.
constexpr int kFirmRating = 120;

// The league of a rating, from 1. `leagues` begin with the lowest.
inline int LeagueOf(const std::vector<EloData>& leagues, int rating) {
    const auto reached =
        std::ranges::count_if(leagues, [&](const EloData& league) { return league.scoreMin <= rating; });
    return std::max(1, int(reached));
}

// Of who was in `league` before: a higher one opens at once, and is only lost well below it. Else ratings,
// which always go up and down, would end nearly every season at the bottom of a league that was just reached.
inline int LeagueAfter(const std::vector<EloData>& leagues, int league, int rating) {
    const int reached = LeagueOf(leagues, rating);
    const bool isKept = league <= int(leagues.size()) &&
                        rating >= leagues[std::size_t(std::max(league, 1)) - 1].scoreMin - kFirmRating;
    return isKept ? std::max(league, reached) : reached;
}

}
