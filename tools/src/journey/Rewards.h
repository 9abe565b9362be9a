#pragma once
#include "tools/stage/Stage.h"

// Takes today's gift, those for videos and for linking the account, and spins both wheels. False,
// and told, when something wasn't there.
bool SeeRewards(Stage& stage);
