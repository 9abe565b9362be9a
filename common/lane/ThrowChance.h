// The part of chance in a throw: small differences between throws that begin alike. Without them, a gesture
// that has struck once would strike for ever: no machine sets pins, and no hand throws a ball, twice in the
// same way.
//
// `chance` is a number that is drawn for each throw. Each number gives other differences, the same on every
// device; 0 gives none.
#pragma once
#include "engine/math/Vectors.h"

namespace game {

// From its spot to where the machine has set the pin: up to 2 mm.
engine::Vec3 PinSetting(std::uint32_t chance, int pin);
// How far the ball drifts to the right for each unit forward: about a centimetre on its way to the pins.
// Balls that are heavier, or can be thrown faster, drift less. Both numbers must be above 0.
float HandDrift(std::uint32_t chance, float ballMass, float topSpeed);

}
