#pragma once
#include "common/tables/MatchTables.h"

namespace game {

// What the race offers, the page where players bet, win cups and pass levels. It opens with the first of
// these.
inline constexpr std::initializer_list<Features> kRaces{Features::BigWin, Features::Torments,
                                                        Features::SingleLevel};

}
