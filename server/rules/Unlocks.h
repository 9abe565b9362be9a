// What opens as players get on.
#pragma once
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

bool HasOpened(Visit& visit, PlayerId player, Features feature); // and it stays open

}
