#pragma once
#include "server/rules/Deeds.h"

namespace game::server {

void CountCup(Visit& visit, PlayerId player, Deed deed, std::int64_t count); // in this season's ranking

}
