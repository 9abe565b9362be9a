// Where pins stand that don't form the usual triangle. A layout names a spot of a grid for each pin; this
// knows where the spots are.
#pragma once
#include "common/tables/PinSolution.h"

#include <optional>
#include <vector>

namespace game {

struct BowlingPlayDataConfiguration;

// The distance between neighbouring pins. `ofHall`: the hall's own; 0 where it has the usual one.
float PinGapOf(float ofHall, const BowlingPlayDataConfiguration& tuning);
// The grid: 61 spots, which form a hexagon around the centre of the rack. They are numbered row by row,
// beginning with the row next to the bowler, from left to right. All places here are those in the world.
std::vector<engine::Vec3> InitPinsPos(float pinInterval);
// Where the pin `index` of a layout stands; nothing when it has no such pin, or names no spot.
std::optional<engine::Vec3> ParsePinPos(const std::vector<engine::Vec3>& spots, const PinSolution& layout,
                                        int index);

}
