#pragma once
#include "common/lane/ThrowRecords.h"
#include "common/lane/ThrowTuning.h"

namespace game {

ThrowParam TestThrow(const BowlingPlayDataConfiguration& config); // as its stick and pointer stand

namespace TestEdit {
inline bool isFree = false;                                 // balls and pins weigh what the makers say
inline std::optional<BowlingPlayDataConfiguration> numbers; // for the next test play; other plays know none
}

}
