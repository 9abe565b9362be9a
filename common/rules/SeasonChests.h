// The chests that players get at the end of a season, by their place in the league.
#pragma once
#include <algorithm>

namespace game {

// `place`: from 1. Returns a BoxData id: 114 for the first place, 113 and 112 for the next two, 111 for all
// others.
constexpr int SeasonChest(int place) { return 110 + std::clamp(5 - place, 1, 4); }

}
