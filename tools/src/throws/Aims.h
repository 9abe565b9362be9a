// Gestures that a mouse could repeat, and which of them strikes most.
#pragma once
#include "common/lane/ThrowSimulation.h"
#include "common/records/Enums.h"

struct ShopBall {
    float mass = 0, radius = 0, topSpeed = 0, lineLength = 0;
    auto operator<=>(const ShopBall&) const = default;
};
ShopBall FindShopBall(int id); // 0: the starter ball as it is given; others at their highest level

struct NamedBall {
    std::string name;
    ShopBall ball;
};
struct RaisedBall {
    std::string name;
    game::EBallType type{};
    game::EquipQuality quality{};
    std::vector<ShopBall> levels; // from the first to the highest
};
std::vector<RaisedBall> ShopBalls(); // all that there are

struct Aim {
    float across = 0;   // where the ball is slid to
    engine::Vec2 stick; // how far it is drawn, across and back
};
// How far to the right of its start the ball meets the pins.
float BendOf(engine::Vec2 stick, const ShopBall& ball);
// As the game throws it, its hand and its machine included.
game::SimulatedThrow ThrowAt(const Aim& aim, const ShopBall& ball, std::uint32_t chance);

enum class Line { Straight, Hook }; // the stick drawn straight back, within a finger's width, or not
// For each throw the mask of fallen pins.
using ThrowAll = std::function<std::vector<int>(const std::vector<game::SimulatedThrow>&)>;
Aim FindBestAim(const ShopBall& ball, Line line, const ThrowAll& throwAll);
