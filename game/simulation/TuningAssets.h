#pragma once
#include "common/lane/ThrowTuning.h"

namespace game {

// As the package has them; loaded on the first use. Only the test play changes any.
GameConfiguration& Tuning();
BowlingPlayDataConfiguration& BowlingPlayConfig();

}
