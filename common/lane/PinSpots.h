// The spots that pin layouts refer to.
#pragma once
#include "common/tables/PinSolution.h"

#include <optional>
#include <vector>

namespace game {

struct BowlingPlayDataConfiguration;

// Between neighbouring pins: the hall's own distance, or the usual one where it has none.
float PinGapOf(float halls, const BowlingPlayDataConfiguration& tuning);
// A hexagon of 61 around the rack's centre, numbered row by row from the bowler on.
std::vector<engine::Vec3> InitPinsPos(float pinInterval);
// Where a layout puts its pin; nothing when it has no such pin or names no spot.
std::optional<engine::Vec3> ParsePinPos(const std::vector<engine::Vec3>& spots, const PinSolution& layout,
                                        int index);

}
