#pragma once
#include "tools/stage/Stage.h"

// Spins both wheels, and takes a gift, today's and the chest for videos. False, and told, when something
// wasn't there.
bool SeeRewards(Stage& stage);
