// What no machine and no hand repeats: without it, a gesture that struck once would always strike. Each
// number stands for another case, the same on every device; 0 for perfection.
#pragma once
#include "engine/math/Vectors.h"

namespace game {

// How far beside its spot the machine sets a pin.
engine::Vec3 PinSetting(std::uint32_t chance, int pin);
// How fast a throw drifts to the right, for each unit forward: a centimetre or so at the pins. The heavier
// and the faster a ball is made, the steadier it rolls.
float HandDrift(std::uint32_t chance, float ballMass, float topSpeed);

}
