// The numbers that say how balls are aimed, thrown and shown, from the game's package.
#pragma once
#include "common/lane/ThrowTuning.h"

namespace game {

// Loaded on the first use; without its file, that throws. Only the makers' test play changes any of them.
GameConfiguration& Tuning();
BowlingPlayDataConfiguration& BowlingPlayConfig();

}
