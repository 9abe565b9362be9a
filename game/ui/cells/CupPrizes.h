// What winning a match of a cup brings: money in one cell, balls or shards in another.
#pragma once
#include "game/ui/framework/widgets/UICommonItemView_S.h"

namespace game {

struct TournamentConfigData;

// False, and nothing is shown, if the cup's row lacks that stage.
bool ShowCupPrizes(const TournamentConfigData& cup, int stage, UICommonItemView_S& money,
                   UICommonItemView_S& equipment);

}
