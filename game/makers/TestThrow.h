// The throw that follows from the numbers in the window of the test play (see TestDataPlay.h).
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowTuning.h"

namespace game {

// The throw of a player who has drawn the stick and stopped the pointer where these numbers say. Only the
// test play has a pointer: it turns the throw aside, by another curve for angles above `ballAngle`.
ThrowParam TestThrow(const BowlingPlayDataConfiguration& config);

}
