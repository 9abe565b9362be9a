#pragma once
#include "tools/stage/Stage.h"

// Spins both wheels, and takes a gift, today's and the chests for videos and for linking the account. False,
// and told, when something wasn't there.
bool SeeRewards(Stage& stage);
