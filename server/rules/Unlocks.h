// Features of the game that open as a player gets on, by rows of UnlockConditionData.
#pragma once
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

bool HasOpened(Visit& visit, PlayerId player, Features feature); // once open, it stays so

}
