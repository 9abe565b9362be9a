// A small language for textures: lines "name = expression" over points of a surface. Every value has three
// parts; a number has it three times, a colour is written #rrggbb.
//   operators  + - * /   functions  see Formula.cpp
#pragma once
#include "engine/math/Vectors.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

class Formula {
public:
    using Values = std::vector<engine::Vec3>; // one for each point
    using Variables = std::map<std::string, Values>;

    Formula();
    ~Formula();
    void Add(const std::string& line); // throws std::runtime_error with what is wrong
    // Adds the value of each line to the variables, in order.
    void Evaluate(Variables& variables) const;

    struct Node;

private:
    std::vector<std::pair<std::string, std::unique_ptr<Node>>> lines;
};
