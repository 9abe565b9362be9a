// A new player's first days, who follows every guide.
#pragma once
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"

// From the search for the first match on. The player owns what play gives, and what two letters bring. False,
// and told, when a guide doesn't come, or leaves no way on.
bool SpendFirstDays(Stage& stage, StageServers& servers);
