// What makers set in the window of the test play (see TestDataPlay.h), and the throw that follows from it.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowTuning.h"

namespace game {

// The throw of a player who has drawn the stick and stopped the pointer where these numbers say.
ThrowParam TestThrow(const BowlingPlayDataConfiguration& config);

namespace TestEdit {
inline bool isFree = false; // balls and pins weigh what the numbers say, not what their equipment does
inline std::optional<BowlingPlayDataConfiguration> numbers; // of the last test play, for the next one
}

}
