// Gestures that a player could repeat with a mouse, and which of them strikes most.
#pragma once
#include "common/lane/ThrowSimulation.h"
#include "tools/src/throws/ShopBalls.h"

#include <functional>

// Throws all of them at ten pins. Returns the fallen pins of each, a bit for each pin.
using Thrower = std::function<std::vector<int>(const std::vector<game::SimulatedThrow>&)>;

struct Aim {
    float across = 0;   // where the ball is slid to, in metres to the right of the middle
    engine::Vec2 stick; // how far it is drawn, across and back, as a share of the most
};
// How far to the right of its start the ball meets the pins.
float BendOf(engine::Vec2 stick, const ShopBall& ball);
// As the game throws it, with the unsteady hand and the pins' places that follow from `chance`.
game::SimulatedThrow ThrowAt(const Aim& aim, const ShopBall& ball, std::uint32_t chance);

enum class Line { Straight, Hook }; // the stick is drawn straight back, within a finger's width, or aslant
Aim FindBestAim(const ShopBall& ball, Line line, const Thrower& throwAll);
