// What makers set in the window of the test play (see TestDataPlay.h), and the throw that follows from it.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowTuning.h"

namespace game {

// The throw of a player who has drawn the stick and stopped the pointer where these numbers say. Only the
// test play has a pointer: it turns the throw aside, by another curve for angles above `ballAngle`.
ThrowParam TestThrow(const BowlingPlayDataConfiguration& config);

namespace TestEdit {
// Balls and pins weigh what the numbers say, not their equipment. Set by the window, until the play ends.
inline bool isFree = false;
inline std::optional<BowlingPlayDataConfiguration> numbers; // of the last test play, for the next one
}

}
