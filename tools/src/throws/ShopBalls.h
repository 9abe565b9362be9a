// The balls of the shop as a throw feels them, read from the game's tables.
#pragma once
#include "common/records/Enums.h"

#include <compare>
#include <string>
#include <vector>

struct ShopBall {
    float mass = 0, radius = 0, topSpeed = 0;
    float lineLength = 0; // of the line that shows the way before a throw
    auto operator<=>(const ShopBall&) const = default;
};
ShopBall FindShopBall(int id); // 0: the starter ball as it is given; others at their highest level

struct RaisedBall {
    std::string name;
    game::EBallType type{};
    game::EquipQuality quality{};
    std::vector<ShopBall> levels; // from the first to the highest
};
std::vector<RaisedBall> ShopBalls(); // all that there are

struct NamedBall {
    std::string name;
    ShopBall ball;
};
// Balls that show what each attribute adds: first the weakest that the shop could have, then the same with
// one attribute as high as it gets, and the strongest.
std::vector<NamedBall> BallsByAttribute(const std::vector<RaisedBall>& shop);
