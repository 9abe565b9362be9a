#pragma once
#include <algorithm>

namespace game {

// The chest (a BoxData id) that a place in the league brings at the end of the season.
constexpr int SeasonChest(int place) { return 110 + std::clamp(5 - place, 1, 4); }

}
