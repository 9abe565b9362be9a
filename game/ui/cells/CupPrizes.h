// What a match of a cup brings, in two cells.
#pragma once
#include "game/ui/framework/widgets/UICommonItemView_S.h"

namespace game {

struct TournamentConfigData;

// False when its row lacks that stage.
bool ShowCupPrizes(const TournamentConfigData& cup, int stage, UICommonItemView_S& money,
                   UICommonItemView_S& equipment);

}
