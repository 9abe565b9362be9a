#pragma once
#include "server/rules/Deeds.h"

namespace game::server {

void CollectPoints(Visit& visit, PlayerId player, Deed deed, std::int64_t count);

}
