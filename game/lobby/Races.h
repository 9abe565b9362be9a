#pragma once
#include "common/tables/MatchTables.h"

namespace game {

// What the race offers, a page where players bet, win cups and pass levels. Any of them opens it.
inline constexpr std::initializer_list<Features> kRaces{Features::BigWin, Features::Torments,
                                                        Features::SingleLevel};

}
