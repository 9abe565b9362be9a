// Features that unlock with a player's progress.
#pragma once
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

bool HasOpened(Visit& visit, PlayerId player, Features feature); // once unlocked, it stays so

}
